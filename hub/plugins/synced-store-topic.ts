/** Personal settings never leave the hub unless a widget says "session". */
export const DEFAULT_SYNCED_STORE_SCOPE = 'local';

export const SYNCED_STORE_PLUGIN_ID = 'synced-store';
export const SYNCED_STORE_GET_STATE = 'synced-store.get-state';
export const SYNCED_STORE_PATCHES = 'synced-store.patches';
/** To the widget whose patches have just taken their place among all others'. */
export const SYNCED_STORE_CONFIRMED = 'synced-store.confirmed';

/**
 * The topic on which a synced store's changes travel, the same on both sides: below "session/", which belongs to a
 * session of several hubs, or below "local/", which never leaves the hub.
 */
export function syncedStoreTopic(channel: string, scope = DEFAULT_SYNCED_STORE_SCOPE): string {
  return `${scope === 'session' ? 'session' : 'local'}/synced-store/${channel}`;
}
