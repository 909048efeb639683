import { SyncedStore, WidgetSDK, WindowPlugin } from '#hub/sdk';
import type { SpotlightRemoteState } from '../aperture/spotlight-remote-state.ts';
import { type SpotlightSettings, spotlightSettingsDefaults } from '../settings/spotlight-settings.ts';

/** The hub stores these settings for the signed-in teacher. */
export const spotlightSettingsStore = new SyncedStore<SpotlightSettings>({
  channel: 'widget-settings:spotlight',
  defaultState: spotlightSettingsDefaults,
  persist: true,
});

/** The position of the spot, shared with its remote controls. */
export const spotlightSessionStore = new SyncedStore<{ spotlight: SpotlightRemoteState | null }>({
  channel: 'spotlight-sync',
  scope: 'session',
  defaultState: { spotlight: null },
});

export const spotlightWindow = new WindowPlugin();

export const spotlightSdk = new WidgetSDK({
  name: 'Spotlight',
  plugins: [spotlightWindow, spotlightSettingsStore, spotlightSessionStore],
});
