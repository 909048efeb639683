import type { InlineConfig } from 'vite';

export function buildStale(options: {
  project: string;
  folder: string;
  configuration: readonly string[];
  loadTargets: () => Promise<Record<string, InlineConfig>>;
  build: (target: InlineConfig) => Promise<unknown>;
}): Promise<string[]>;
