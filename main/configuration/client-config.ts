import type { CloudConfig } from '#common';

/** The regions of an environment's cloud: the built-in table, or what the configuration server answers. */
export interface ClientConfig {
  readonly config: readonly CloudConfig[];
}

/** Without these nobody can sign in, or stay signed in. */
const NEEDED = ['REGION', 'OIDC_URL', 'API_URL'] as const;

/** What an answer says of the regions. One that names none is no configuration, whatever else it holds. */
export function readClientConfig(answer: unknown): ClientConfig | undefined {
  const { config } = (answer ?? {}) as { config?: unknown };
  const usable = Array.isArray(config) ? config.filter(isUsable) : [];
  return usable.length > 0 ? { config: usable } : undefined;
}

function isUsable(entry: unknown): entry is CloudConfig {
  const values = (entry ?? {}) as Record<string, unknown>;
  return NEEDED.every((key) => typeof values[key] === 'string' && values[key] !== '');
}
