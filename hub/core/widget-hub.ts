import type { HubBackend } from '../stores/hub-backend.ts';
import { prefixedBackendView } from '../stores/hub-backend.ts';
import { SyncStore } from '../stores/sync-store.ts';
import type { WidgetTypeRecord } from '../stores/widget-records.ts';
import { WIDGET_STORE_KEY, type WidgetStoreState } from '../stores/widget-store.ts';
import { generateRandomId } from '../util/identifiers.ts';
import type { HubMessaging } from './hub-messaging.ts';
import type { PluginRegistry } from './hub-plugin-manager.ts';
import { DEFAULT_LOCALE, normalizeLocaleTag } from './locale.ts';
import { PersistenceApi } from './persistence-api.ts';
import { PersistenceRouter } from './persistence-router.ts';
import { DEFAULT_PROFILE_ID, normalizeProfileId } from './profiles.ts';
import type { PersistenceResolver } from './routed-backends.ts';
import {
  type MainStoreWiring,
  type PersistRules,
  reconcileWidgetStoreSnapshot,
  type SnapshotFlavor,
  wireWidgetStorePersistence,
} from './widget-store-persistence.ts';
import type { HubWidgets } from './widgets-module.ts';
import type { WindowsModule } from './windows-module.ts';

export interface HubInfo {
  profile: string;
  name: string;
  locale: string;
  /** Undefined until the hub is initialised. */
  hubId?: string;
}

/** The hub's connections to other hubs. */
export interface HubPeers {
  initialize(): void | Promise<void>;
  destroy(): void | Promise<void>;
}

export interface HubPersistence {
  defaultBackend: HubBackend;
  resolver?: PersistenceResolver | undefined;
  persist?: PersistRules | undefined;
  profile?: string | undefined;
}

export interface ProfileSwitch {
  profile?: string;
  name?: string;
  /** A new catalog for the profile. */
  widgetTypes?: readonly WidgetTypeRecord[];
}

/**
 * The core of the hub, for any platform: its identity, its profile, and the order in which its parts start and end.
 * Subclasses add the transport and the windows.
 */
export abstract class WidgetHub {
  abstract readonly messaging: HubMessaging;
  abstract readonly peers: HubPeers;
  abstract readonly plugins: PluginRegistry;
  abstract readonly widgets: HubWidgets;
  abstract readonly windows: WindowsModule;

  readonly info = new SyncStore<HubInfo>({
    profile: DEFAULT_PROFILE_ID,
    name: 'Widget Hub',
    locale: DEFAULT_LOCALE,
  });
  debug = false;
  /** A hub id that the subclass has chosen. */
  protected explicitHubId: string | undefined;

  #router: PersistenceRouter | undefined;
  #persistence: PersistenceApi | undefined;
  #resolver: PersistenceResolver | undefined;
  #rules: PersistRules = {};
  #profileWasChosen = false;
  #hubId: string | undefined;
  #mainStore: MainStoreWiring | undefined;
  #switching = false;

  /** Must be called once, before anything reads `persistence`. */
  wirePersistence({ defaultBackend, resolver, persist = {}, profile }: HubPersistence): void {
    this.#router = new PersistenceRouter({ defaultBackend, resolver, profile });
    this.#persistence = new PersistenceApi(this.#router, defaultBackend, {
      onActiveProfileCleared: async () => {
        if (this.#hubId) await this.switchProfile({ profile: this.#wired().profile });
      },
    });
    this.#resolver = resolver;
    this.#rules = persist;
    this.#profileWasChosen = Boolean(profile);
    this.info.setState({ profile: this.#router.profile });
  }

  async initialize(): Promise<void> {
    const router = this.#wired();
    this.#hubId ??= await this.#resolveHubIdentity();
    await this.#adoptRememberedProfile();
    await router.ensureProfileRegistered();
    this.info.setState({ hubId: this.#hubId, profile: router.profile });
    this.#wireWidgetStore();
    await this.messaging.initialize();
    this.#startPeers();
    await this.plugins.initialize();
  }

  /** Switches to another profile. Switching to the active one loads it again. */
  async switchProfile({ profile, name, widgetTypes }: ProfileSwitch = {}): Promise<void> {
    const router = this.#wired();
    const id = normalizeProfileId(profile);
    if (profile && profile !== id) {
      console.warn(
        `${this.#label}: the requested profile id contains unsupported characters and was normalized - raw ids that normalize alike will share one partition - ex. abc/123 and abc#123 would both share profile abc_123 due to file rules`,
      );
    }
    if (this.#switching) {
      throw new Error(`${this.#label}: switchProfile to "${id}" rejected - a profile switch is already in flight`);
    }
    this.#switching = true;
    try {
      this.debugLog(`Switching profile to "${id}"`);
      const previous = router.profile;
      this.widgets.removeAll();
      await this.peers.destroy();
      // Widgets that are still closing must not write the old catalog into the new profile.
      await this.#mainStore?.storage.suspend();
      await router.switchProfile(id);
      if (this.#rules.clearDefaultOnProfileChange === true && previous !== id) {
        await router.clearProfile(DEFAULT_PROFILE_ID);
        if (id === DEFAULT_PROFILE_ID) await router.ensureProfileRegistered();
      }
      if (this.#rules.rememberLastProfile === true) await router.recordLastProfile();
      if (name !== undefined) this.setHubName(name);
      await this.reloadWidgetStore(widgetTypes);
      await this.plugins.reset({ profile: id });
      this.#startPeers();
      this.debugLog('Profile switch complete');
      this.info.setState({ profile: id });
    } finally {
      this.#mainStore?.storage.resume();
      this.#switching = false;
    }
  }

  /** Loads the profile's catalog, and removes all instances. */
  async reloadWidgetStore(widgetTypes?: readonly WidgetTypeRecord[]): Promise<void> {
    const { store } = this.widgets;
    const wiring = this.#mainStore;
    const record = await wiring?.storage.getPersistOptions().storage.getItem(WIDGET_STORE_KEY);
    wiring?.storage.resume();
    store.reseed(widgetTypes);
    const saved = record?.version === wiring?.version ? (record?.state as Partial<WidgetStoreState>) : undefined;
    if (!wiring || !saved?.types) return;
    const current = { types: store.getTypes(), widgets: [] };
    store.setTypes(this.reconcileWidgetStoreSnapshot({ types: saved.types }, current, wiring.flavor).types);
  }

  reconcileWidgetStoreSnapshot(
    saved: Partial<WidgetStoreState> | undefined,
    current: WidgetStoreState,
    flavor: SnapshotFlavor,
  ): WidgetStoreState {
    return reconcileWidgetStoreSnapshot(saved, current, flavor);
  }

  async destroy(): Promise<void> {
    await this.plugins.destroy();
    await this.peers.destroy();
    this.messaging.destroy();
    this.widgets.destroy();
    await this.#router?.releaseRoutedBackends();
  }

  get name(): string {
    return this.info.getState().name;
  }

  setHubName(name: string): void {
    this.info.setState({ name });
  }

  get locale(): string {
    return this.info.getState().locale;
  }

  set locale(locale: string) {
    this.info.setState({ locale });
  }

  getLocale(): string {
    return this.locale;
  }

  /** Changes the locale of the hub and of every live widget. */
  setLocale(tag: string): void {
    const locale = normalizeLocaleTag(tag);
    if (!locale || locale === this.locale) return;
    this.locale = locale;
    this.widgets.store.updateEachWidget((widget) => {
      widget.locale = locale;
    });
  }

  resolveInitialLocale(tag: string | undefined): string {
    return normalizeLocaleTag(tag) || DEFAULT_LOCALE;
  }

  get persistence(): PersistenceApi {
    this.#wired();
    return this.#persistence as PersistenceApi;
  }

  get resolvePersistenceBackend(): PersistenceResolver | undefined {
    return this.#resolver;
  }

  get hubId(): string {
    if (!this.#hubId) {
      throw new Error(`${this.#label}: hubId is resolved during initialize(); read it after the hub is initialized`);
    }
    return this.#hubId;
  }

  debugLog(text: string, ...values: unknown[]): void {
    if (this.debug) console.log(`🔵 HUB: [${this.name}]`, text, ...values);
  }

  get #label(): string {
    return `widget-hub [${this.name}]`;
  }

  #wired(): PersistenceRouter {
    if (!this.#router) {
      throw new Error(
        `${this.#label}: persistence is not wired - the composition must call wirePersistence() in its constructor`,
      );
    }
    return this.#router;
  }

  /**
   * Returns the hub's id, which is the same at every start. If it can't be stored, a new one is used until the process
   * ends.
   */
  async #resolveHubIdentity(): Promise<string> {
    if (this.explicitHubId) return this.explicitHubId;
    const stored = prefixedBackendView(this.persistence, 'hub');
    let fresh: string | undefined;
    try {
      const known = await stored.getItem('id');
      if (known) return known;
      fresh = generateRandomId('hub');
      await stored.setItem('id', fresh);
    } catch (error) {
      this.debugLog('hub identity is ephemeral - persistence unavailable:', error);
    }
    return fresh ?? generateRandomId('hub');
  }

  async #adoptRememberedProfile(): Promise<void> {
    if (this.#rules.rememberLastProfile !== true || this.#profileWasChosen) return;
    const router = this.#wired();
    try {
      const last = await router.readLastProfile();
      if (!last || last === router.profile) return;
      await router.switchProfile(last);
      this.debugLog('resumed the remembered profile');
    } catch (error) {
      this.debugLog('could not resume the remembered profile:', error);
    }
  }

  #wireWidgetStore(): void {
    const { saveWidgetTypeUpdates, saveWidgetStoreSnapshot } = this.#rules;
    if (saveWidgetTypeUpdates === true && saveWidgetStoreSnapshot === true) {
      throw new Error(
        `${this.#label}: persist.saveWidgetTypeUpdates and persist.saveWidgetStoreSnapshot are mutually exclusive - they describe conflicting main-store rules (customization-only vs full snapshot)`,
      );
    }
    if (!this.#resolver && saveWidgetTypeUpdates !== true && saveWidgetStoreSnapshot !== true) return;
    this.#mainStore = wireWidgetStorePersistence(this.widgets.store, this.#wired(), this.#rules, (text, error) =>
      this.debugLog(text, error),
    );
  }

  #startPeers(): void {
    Promise.resolve(this.peers.initialize()).catch((error) => console.error(`${this.#label}: peers:`, error));
  }
}
