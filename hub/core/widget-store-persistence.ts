import type { HubBackend } from '../stores/hub-backend.ts';
import { PersistedSyncStorage } from '../stores/persisted-sync-storage.ts';
import type { WidgetInstance } from '../stores/widget-records.ts';
import { WIDGET_STORE_KEY, type WidgetStore, type WidgetStoreState } from '../stores/widget-store.ts';
import { customizationOf, mergeSavedCatalog } from './catalog.ts';
import type { PersistenceRouter } from './persistence-router.ts';

const consumer = 'widget-store';

export interface PersistRules {
  /** Stores the active profile after each switch, and restores it at the next start. */
  rememberLastProfile?: boolean;
  /** Stores what the user has changed about the widget types. */
  saveWidgetTypeUpdates?: boolean;
  /** Stores the whole catalog and the list of instances; can't be combined with `saveWidgetTypeUpdates`. */
  saveWidgetStoreSnapshot?: boolean;
  clearDefaultOnProfileChange?: boolean;
}

export type SnapshotFlavor = 'full' | 'customization';

export interface MainStoreWiring {
  storage: PersistedSyncStorage<WidgetStoreState>;
  version: number;
  flavor: SnapshotFlavor;
}

/** Adds persistence to the widget store, if the rules or the resolver require it. */
export function wireWidgetStorePersistence(
  store: WidgetStore,
  router: PersistenceRouter,
  rules: PersistRules,
  complain: (text: string, error: unknown) => void,
): MainStoreWiring | undefined {
  let wiring: MainStoreWiring | undefined;
  const main = (persistence: HubBackend, version: number, flavor: SnapshotFlavor) => {
    const storage = new PersistedSyncStorage<WidgetStoreState>({
      persistence,
      name: WIDGET_STORE_KEY,
      version,
      ...(flavor === 'customization' && { partialize: (state) => ({ ...state, widgets: [] }) }),
      merge: (saved, current) => reconcileWidgetStoreSnapshot(saved, current, flavor),
    });
    wiring = { storage, version, flavor };
    return storage;
  };

  store.onCreateStorePersist((key) => {
    const isMain = key === WIDGET_STORE_KEY;
    if (isMain && rules.saveWidgetTypeUpdates === true) {
      return main(router.scopedDefaultView(consumer), 2, 'customization');
    }
    if (isMain && rules.saveWidgetStoreSnapshot === true) return main(router.scopedDefaultView(consumer), 1, 'full');
    const context = { storeType: isMain ? 'widget-main' : 'widget-instance' };
    let routed: HubBackend | undefined;
    try {
      routed = router.resolveRouted({ consumer, key, context });
    } catch (error) {
      complain(`persistence resolver failed for widget store "${key}":`, error);
    }
    if (!routed) return undefined;
    if (isMain) return main(routed, 1, 'full');
    return new PersistedSyncStorage<WidgetInstance>({ persistence: routed, name: key, version: 1 });
  });
  return wiring;
}

/** Merges a stored state into the current one. Instances are only restored from a full snapshot. */
export function reconcileWidgetStoreSnapshot(
  saved: Partial<WidgetStoreState> | undefined,
  current: WidgetStoreState,
  flavor: SnapshotFlavor,
): WidgetStoreState {
  const types = flavor === 'full' ? saved?.types : saved?.types?.map(customizationOf);
  return {
    ...current,
    types: mergeSavedCatalog(current.types, types),
    widgets: (flavor === 'full' && saved?.widgets) || current.widgets,
  };
}
