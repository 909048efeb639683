import { WindowName } from '#common';
import { settingsStore } from '../storage/index.ts';

const KEY = 'startupWindowName';

/** Remembers which window was opened last. */
export const windowStorage = {
  setStartupWindow(name: WindowName): void {
    settingsStore.set(KEY, name);
  },

  getStartupWindow(): WindowName {
    const stored = settingsStore.get(KEY);
    return Object.values(WindowName).find((name) => name === stored) ?? WindowName.UNKNOWN;
  },
};
