import { settingsStore } from '../storage/index.ts';

const KEY = 'featureFlags';

/** The flags as they survive a restart, whole under one setting. */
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
