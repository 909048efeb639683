import { settingsStore } from '../storage/index.ts';

const KEY = 'featureFlags';

/** Stores all flags together, under one setting. */
export const featureFlagStorage = {
  get(): Record<string, boolean> {
    const stored = settingsStore.get(KEY);
    const entries = typeof stored === 'object' && stored !== null ? Object.entries(stored) : [];
    return Object.fromEntries(entries.filter(([, value]) => typeof value === 'boolean'));
  },

  set(flags: Readonly<Record<string, boolean>>): void {
    settingsStore.set(KEY, flags);
  },
};
