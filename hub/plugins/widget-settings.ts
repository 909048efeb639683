import { BUILT_IN_WIDGET_TYPES, WIDGET_SETTINGS_KEY_PREFIX } from '#common';
import type { PersistenceResolver } from '../core/routed-backends.ts';
import type { PersistedStoreRecord } from '../stores/persisted-sync-storage.ts';
import { type ChannelState, SyncedStoreHub } from './synced-store-hub.ts';
import { SYNCED_STORE_PLUGIN_ID } from './synced-store-topic.ts';
import type { WidgetSettingsPersistence } from './widget-settings-persistence.ts';

const storedPrefix = `${SYNCED_STORE_PLUGIN_ID}/channel/`;

/**
 * Stores the widgets' settings channels with the signed-in user's settings. For all other data, the hub's own rules
 * apply.
 */
export function createWidgetSettingsResolver(persistence: WidgetSettingsPersistence): PersistenceResolver {
  const keyOf = (key: string) => (key.startsWith(storedPrefix) ? key.slice(storedPrefix.length) : key);
  const backend = {
    getItem: async (key: string) => persistence.getItem(keyOf(key)),
    setItem: async (key: string, text: string) => persistence.setItem(keyOf(key), text),
    removeItem: async (key: string) => persistence.removeItem(keyOf(key)),
    dispose: () => persistence.flush(),
  };
  return ({ consumer, key }) =>
    consumer === SYNCED_STORE_PLUGIN_ID && key.startsWith(WIDGET_SETTINGS_KEY_PREFIX) ? backend : undefined;
}

/** Creates the suite's synced stores. The settings of all built-in widgets are read when the hub starts. */
export function createWidgetSettingsHub(persistence: WidgetSettingsPersistence): SyncedStoreHub {
  return new SyncedStoreHub({
    hydrate: async () =>
      Object.fromEntries(
        BUILT_IN_WIDGET_TYPES.flatMap(({ type }) => {
          const channel = WIDGET_SETTINGS_KEY_PREFIX + type;
          const state = readWidgetSettingsState(persistence, channel);
          return state ? [[channel, state]] : [];
        }),
      ),
    ownerOf: (channel) => (channel.startsWith(WIDGET_SETTINGS_KEY_PREFIX) ? persistence.userKey() : undefined),
  });
}

/** Returns the stored settings. If they have an older key, they are moved to the current one. */
export function readWidgetSettingsState(persistence: WidgetSettingsPersistence, key: string): ChannelState | undefined {
  const found = persistence.find(key);
  if (!found) return undefined;
  if (found.key !== key) persistence.moveItem(found.key, key);
  try {
    const record = JSON.parse(found.text) as PersistedStoreRecord<ChannelState> | null;
    return typeof record?.state === 'object' && record.state !== null ? record.state : undefined;
  } catch {
    return undefined;
  }
}
