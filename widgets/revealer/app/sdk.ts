import { SyncedStore, WidgetSDK, WindowPlugin } from '#hub/sdk';
import type { RevealerRemoteState } from '../cover/revealer-remote-state.ts';
import { type RevealerSettings, revealerSettingsDefaults } from '../settings/revealer-settings.ts';

/** The hub stores these settings for the signed-in teacher. */
export const revealerSettingsStore = new SyncedStore<RevealerSettings>({
  channel: 'widget-settings:revealer',
  defaultState: revealerSettingsDefaults,
  persist: true,
});

/** The position of the cover, shared with its remote controls. */
export const revealerSessionStore = new SyncedStore<{ revealer: RevealerRemoteState | null }>({
  channel: 'revealer-sync',
  scope: 'session',
  defaultState: { revealer: null },
});

export const revealerWindow = new WindowPlugin();

export const revealerSdk = new WidgetSDK({
  name: 'Revealer',
  debug: true,
  plugins: [revealerWindow, revealerSettingsStore, revealerSessionStore],
});
