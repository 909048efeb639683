import type { CloudConfig } from '#common';

/** The regions of an environment's cloud, built in or downloaded from the configuration server. */
export interface ClientConfig {
  readonly config: readonly CloudConfig[];
}

/** Fields without which no sign-in works. */
const NEEDED = ['REGION', 'OIDC_URL', 'API_URL'] as const;

/** Reads the regions from the server's response. Returns undefined if it has no usable one. */
export function readClientConfig(answer: unknown): ClientConfig | undefined {
  const { config } = (answer ?? {}) as { config?: unknown };
  const usable = Array.isArray(config) ? config.filter(isUsable) : [];
  return usable.length > 0 ? { config: usable } : undefined;
}

function isUsable(entry: unknown): entry is CloudConfig {
  const values = (entry ?? {}) as Record<string, unknown>;
  return NEEDED.every((key) => typeof values[key] === 'string' && values[key] !== '');
}
