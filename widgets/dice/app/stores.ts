/*
 * Creates the state of the dice widget and its SDK instance. `settingsStore` persists the choices,
 * while `localStore` is local only and carries the progress and results of a throw. Both are
 * handed to `sdk` as plugins, next to those for telemetry and the window.
 */
import { SyncedStore, TelemetryPlugin, WidgetSDK, WindowPlugin } from '#hub/sdk';
import type { ColorMode, DieResult } from '../scene/die-result.ts';

/** Settings of a teacher. All dice windows share them. */
export interface DiceSettings {
  /** 1 to 8. */
  numberOfDice: number;
  colorMode: ColorMode;
}

/** The state of this window's throw. */
export interface DiceLocalState {
  rollResults: DieResult[];
  isRolling: boolean;
}

/**
 * `useRoll` also starts with these, until the first throw copies the settings it is given.
 */
export const defaultSettings: DiceSettings = { numberOfDice: 2, colorMode: 'white' };

export const settingsStore = new SyncedStore<DiceSettings>({
  channel: 'widget-settings:dice',
  persist: true,
  defaultState: defaultSettings,
});

export const localStore = new SyncedStore<DiceLocalState>({
  channel: 'dice:local',
  localOnly: true,
  defaultState: { rollResults: [], isRolling: false },
});

export const telemetryPlugin = new TelemetryPlugin();
export const windowPlugin = new WindowPlugin();

export const sdk = new WidgetSDK({
  name: 'Dice Roller',
  debug: true,
  plugins: [settingsStore, localStore, telemetryPlugin, windowPlugin],
});
