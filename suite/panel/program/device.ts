import { createStore } from 'zustand/vanilla';

/** Properties that differ between panels. */
export interface Device {
  /**
   * Version of the panel's system, compared as text: "28" has the voice assistant, "31" and "32" are the slot-in
   * module.
   */
  osVersion: string;
  /** With "chromeos", apps show who is signed in. */
  targetDevice: string;
  /** Whether the panel stores preferences for each teacher. */
  isIDPSupported: boolean;
  /** Whether no more windows can open, as when the panel has no memory left. */
  isExhausted: boolean;
}

export const osVersions = ['27', '28', '31', '32', '34'] as const;
export const targetDevices = ['panel', 'chromeos', 'svne16'] as const;

/** A store that the browser keeps over a restart. */
export function kept<State extends object>(key: string, initial: State) {
  const stored = localStorage.getItem(key);
  const store = createStore<State>(() => ({ ...initial, ...(stored && JSON.parse(stored)) }));
  store.subscribe((state) => localStorage.setItem(key, JSON.stringify(state)));
  return store;
}

export const device = kept<Device>('device', {
  osVersion: '28',
  targetDevice: 'panel',
  isIDPSupported: true,
  isExhausted: false,
});
