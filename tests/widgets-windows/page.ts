import type { BridgedWindow } from '#bridge';
import type { WidgetInstance } from '#hub';
import { SyncedStore, WidgetSDK, WindowPlugin } from '#hub/sdk';

/** A widget with nothing but its connection to the hub. It runs in place of the real one's script. */
const { type, name } = (window as BridgedWindow).deskhostWidget!.config as unknown as WidgetInstance;
const store = new SyncedStore<{ number: number }>({
  channel: `widget-settings:${type}`,
  persist: true,
  defaultState: { number: 1 },
});
const windows = new WindowPlugin();
const sdk = new WidgetSDK({ name, plugins: [store, windows] });
const widget = { sdk, store, windows };

declare global {
  interface Window {
    widget: typeof widget;
  }
}

await sdk.initialize();
window.widget = widget;
