/** The default scope: a store stays within the hub unless a widget declares "session". */
export const DEFAULT_SYNCED_STORE_SCOPE = 'local';

export const SYNCED_STORE_PLUGIN_ID = 'synced-store';
export const SYNCED_STORE_GET_STATE = 'synced-store.get-state';
export const SYNCED_STORE_PATCHES = 'synced-store.patches';
/** Tells a widget that the order of its patches among all others is final. */
export const SYNCED_STORE_CONFIRMED = 'synced-store.confirmed';

/**
 * Returns the topic for a synced store's changes, the same on both sides: below "session/" if it is shared with the
 * other hubs of a session, or below "local/" if it never leaves the hub.
 */
export function syncedStoreTopic(channel: string, scope = DEFAULT_SYNCED_STORE_SCOPE): string {
  return `${scope === 'session' ? 'session' : 'local'}/synced-store/${channel}`;
}
