/*
 * Keeps a store of shared state for each named channel and serves it to widgets. A widget first
 * asks for a channel's state, which settles the topic that the hub listens to and may request
 * storage. Patches on that topic are then confirmed to their sender and applied to the store. A
 * store's storage is chosen when the store is created, so whatever influences that choice has to
 * be known before the first read. Hydration brings back the stored channels and then the states of
 * the `hydrate` option, and requests for state wait for it.
 */
import { type Remover, widgetSettingsPersistCapability } from '#common';
import type { InvokeMeta, MessageEnvelope } from '../protocol/index.ts';
import type { HubBackend } from '../stores/hub-backend.ts';
import { type InitialStateFactory, MultiSyncStore } from '../stores/multi-sync-store.ts';
import type { StorePatch } from '../stores/patches.ts';
import { PersistedSyncStorage } from '../stores/persisted-sync-storage.ts';
import { HubPlugin } from './hub-plugin.ts';
import { PersistedChannels } from './persisted-channels.ts';
import {
  DEFAULT_SYNCED_STORE_SCOPE,
  SYNCED_STORE_CONFIRMED,
  SYNCED_STORE_GET_STATE,
  SYNCED_STORE_PATCHES,
  SYNCED_STORE_PLUGIN_ID,
  syncedStoreTopic,
} from './synced-store-topic.ts';

const STORED_VERSION = 1;

export type ChannelState = Record<string, unknown>;

export interface SyncedStoreHubOptions {
  initialStates?: Readonly<Record<string, ChannelState>>;
  /** Reads states from elsewhere, at the start and after each switch of the profile. */
  hydrate?: () => Promise<Readonly<Record<string, ChannelState>>>;
  /** Overrides the scope that widgets declare. */
  scope?: string;
  /**
   * Returns the owner of a channel's state. When the owner changes, the channel is read again, so that one user's state
   * is never sent to the next, nor saved as his.
   */
  ownerOf?: (channel: string) => string | undefined;
}

/**
 * What a widget sends to read a channel. `persist` is only a request, which takes effect if the
 * widget has the capability for it.
 */
export interface GetStateRequest {
  channel: string;
  defaultState?: ChannelState;
  scope?: string;
  persist?: boolean;
}

export interface ServedState<State = ChannelState> {
  state: State;
  isHydrated: boolean;
  /** Whether the hub confirms the widget's changes, when their order among all others is final. */
  confirms: boolean;
}

/** Holds the state that widgets share on named channels, and decides which channels are stored. */
export class SyncedStoreHub extends HubPlugin {
  readonly id = SYNCED_STORE_PLUGIN_ID;
  readonly name = 'Synced Store Hub';
  readonly version = '1.0.0';
  override readonly description = 'Manages synced state across widget instances';
  readonly #options: SyncedStoreHubOptions;
  readonly #stores: MultiSyncStore<ChannelState>;
  /**
   * Takes a function because the hub isn't set yet when this field is created.
   */
  readonly #persisted = new PersistedChannels(() => this.#ownFiles, this);
  /**
   * For each channel, whether a widget has asked for storage, and whether one with the capability
   * has. The flags only go from false to true, until `#forget` drops them.
   */
  readonly #signals = new Map<string, { requested: boolean; authorized: boolean }>();
  /**
   * The scope to which the first request has pinned each channel. It holds until a reset.
   */
  readonly #scopes = new Map<string, string>();
  readonly #topics = new Map<string, Remover>();
  /**
   * The owner at the time when the channel's store was created.
   */
  readonly #owners = new Map<string, string | undefined>();
  #hydration: Promise<void> | undefined;
  #isHydrated = false;

  constructor(options: SyncedStoreHubOptions = {}) {
    super();
    this.#options = options;
    this.#stores = new MultiSyncStore<ChannelState>(options.initialStates);
    this.#stores.onCreateStorePersist((channel) => this.#storageOf(channel));
  }

  override onRegisterHandlers(): void {
    this.registerHandler(SYNCED_STORE_GET_STATE, (request: GetStateRequest, meta) => this.#serveState(request, meta));
  }

  /**
   * Doesn't wait for the hydration, so that the plugin starts at once. Whoever needs the states
   * uses `waitForHydration`.
   */
  override initialize(): void {
    this.#startHydration();
  }

  async waitForHydration(): Promise<void> {
    await this.#hydration;
  }

  get isHydrated(): boolean {
    return this.#isHydrated;
  }

  getState(channel: string): ChannelState | undefined {
    // Reading a channel without a store would create one and thereby settle its storage, so a mere
    // look checks first.
    return this.#stores.hasStore(channel) ? this.#stores.getState(channel) : undefined;
  }

  /** Sets a channel's state without sending it to widgets. The same applies to `setAllStates`. */
  setState(channel: string, state: ChannelState): void {
    this.#stores.setState(channel, state);
  }

  getAllStates(): Record<string, ChannelState> {
    return this.#stores.getAllStates();
  }

  setAllStates(states: Readonly<Record<string, ChannelState>>): void {
    for (const [channel, state] of Object.entries(states)) this.setState(channel, state);
  }

  async clearPersistence(channel: string): Promise<void> {
    // The state is cleared before the channel leaves the list. If clearing fails, the channel
    // stays listed.
    if (this.#persisted.has(channel)) await this.#stores.clearPersistence(channel);
    await this.#persisted.remove([channel]);
  }

  async clearPersistenceAll(): Promise<void> {
    await Promise.all(this.#stores.getStoreKeys().map((channel) => this.clearPersistence(channel)));
    await this.#persisted.remove(this.#persisted.all());
  }

  rehydratePersistence(channel: string): Promise<void> {
    return this.#stores.rehydratePersistence(channel);
  }

  rehydratePersistenceAll(): Promise<void> {
    return this.#stores.rehydratePersistenceAll();
  }

  hasStorePersistenceHydrated(channel: string): boolean {
    return this.#stores.hasHydrated(channel);
  }

  onStoreCreateInitialState(factory: InitialStateFactory<ChannelState>): this {
    this.#stores.onStoreCreateInitialState(factory);
    return this;
  }

  override async reset(): Promise<void> {
    this.#forget();
    this.#scopes.clear();
    // Empties the list in memory without writing it, so the stored list stays as it is.
    this.#persisted.forget();
    this.#isHydrated = false;
    this.#startHydration();
    // A reset does wait, unlike `initialize`, so hydration for the new profile has ended when it
    // resolves.
    await this.#hydration;
  }

  override onDestroy(): void {
    this.#forget();
  }

  async #serveState(
    { channel, defaultState, scope, persist }: GetStateRequest,
    { channelId }: InvokeMeta,
  ): Promise<ServedState> {
    await this.#hydration;
    // Has to come before the store is created below, because `#storageOf` looks at the request
    // only at that time.
    if (persist === true) this.#takePersistHint(channel, channelId);
    this.#listen(channel, scope);
    // May drop the store, so it comes before the check whether there is one.
    this.#followOwner(channel);
    // With neither a default nor a store, no store is created and the response is an empty object.
    if (defaultState || this.#stores.hasStore(channel)) {
      // Read the stored state first. The default only adds missing fields, so that it doesn't overwrite anything.
      const isNew = !this.#stores.hasStore(channel);
      this.#stores.getState(channel);
      await this.#stores.whenHydrated(channel);
      // With the default `{ a: 1, b: 2 }` and the stored state `{ b: 3 }` the result is `{ a: 1,
      // b: 3 }`. A store that existed before keeps its state, even if it lacks fields of this
      // default.
      if (isNew) this.setState(channel, { ...defaultState, ...this.#stores.getState(channel) });
    }
    this.log(`Served get-state for channel: ${channel}`);
    return {
      state: this.getState(channel) ?? defaultState ?? {},
      isHydrated: this.#isHydrated,
      // A widget that declares another scope than the channel's uses a different topic, so the hub doesn't get its
      // changes.
      confirms: syncedStoreTopic(channel, scope) === syncedStoreTopic(channel, this.#scopes.get(channel)),
    };
  }

  #listen(channel: string, declared?: string): void {
    // The hub's option wins over the widget's declaration, and the default applies when both are
    // missing.
    const scope = this.#options.scope ?? declared ?? DEFAULT_SYNCED_STORE_SCOPE;
    // The first scope stays. If one widget declares "a" and a later one "b", the channel remains
    // on "a" and the later call only causes a warning.
    const pinned = this.#scopes.get(channel) ?? scope;
    this.#scopes.set(channel, pinned);
    if (pinned !== scope) {
      this.logWarn(`Channel "${channel}" is pinned to scope "${pinned}"; ignoring caller declaring "${scope}"`);
    }
    // One subscription per channel is enough. Without messaging the scope is pinned all the same,
    // and a later request can still subscribe.
    if (this.#topics.has(channel) || !this.messaging) return;
    const topic = syncedStoreTopic(channel, pinned);
    this.#topics.set(
      channel,
      this.messaging.subscribe(topic, (frame) => this.#takePatches(channel, frame)),
    );
  }

  #takePatches(channel: string, frame: MessageEnvelope): void {
    const { type, data } = frame;
    const { patches } = (data ?? {}) as { patches?: readonly StorePatch[] };
    // Other messages on the topic and empty or malformed patch lists are ignored, without a
    // confirmation.
    if (type !== SYNCED_STORE_PATCHES || !Array.isArray(patches) || patches.length === 0) return;
    this.#confirm(frame);
    this.#followOwner(channel);
    // Creates the store again if the line above has dropped it, so that there is one to wait for.
    this.#stores.getState(channel);
    // Wait for the stored state, and then apply the patches in their order.
    this.#stores
      .whenHydrated(channel)
      .then(() => this.#stores.synchronizeState(channel, patches))
      .catch((error) => this.logError(`Failed to apply patches to channel "${channel}"`, error));
  }

  /**
   * Confirms a widget's patches. Sent at once, so that it arrives after the patches before them and before those after
   * them.
   */
  #confirm({ topic, channel: sender, from }: MessageEnvelope): void {
    // Messages from other hubs have no sender in this one.
    if (sender && sender === from) void this.messaging?.sendMessage(sender, SYNCED_STORE_CONFIRMED, {}, { topic });
  }

  #followOwner(channel: string): void {
    // Without the `ownerOf` option both sides are undefined, so no store is dropped. A dropped
    // store is created anew at the next read, and its storage is chosen again for the new owner.
    if (this.#stores.hasStore(channel) && this.#owners.get(channel) !== this.#options.ownerOf?.(channel)) {
      this.#stores.deleteStore(channel);
    }
  }

  #takePersistHint(channel: string, widgetId: string): void {
    const signals = this.#signals.get(channel) ?? { requested: false, authorized: false };
    this.#signals.set(channel, signals);
    // Stays set even if this widget is refused. One widget with the capability is enough for the
    // channel, and a later refusal doesn't take the permission back.
    signals.requested = true;
    // Without a hub or known capabilities the check yields undefined, which counts as a refusal.
    if (!this.hub?.widgets.getCapabilities(widgetId)?.includes(widgetSettingsPersistCapability)) {
      this.logWarn(
        `Persist hint denied for channel "${channel}" - widget ${widgetId} lacks the "${widgetSettingsPersistCapability}" capability`,
      );
      return;
    }
    signals.authorized = true;
    if (this.#stores.hasStore(channel) && !this.#persisted.has(channel)) {
      this.log(
        `Late persist hint for channel "${channel}" - already materialized transient; persisting from the next session`,
      );
      // The existing store goes on without storage. Being listed makes `#backendOf` choose storage
      // when the channel's store is next created.
      this.#persisted.add(channel);
    }
  }

  /** Returns the storage of a channel. Called once, when its store is created. */
  #storageOf(channel: string): PersistedSyncStorage<ChannelState> | undefined {
    // Noted for channels that aren't stored too, because `#followOwner` compares the owner of any
    // store.
    this.#owners.set(channel, this.#options.ownerOf?.(channel));
    const persistence = this.#backendOf(channel);
    if (!persistence) return undefined;
    // Listed so that the next run opens the channel in `#hydrate` before any widget asks for it.
    this.#persisted.add(channel);
    return new PersistedSyncStorage({ persistence, name: `channel/${channel}`, version: STORED_VERSION });
  }

  #backendOf(channel: string): HubBackend | undefined {
    const context = { requested: false, authorized: false, ...this.#signals.get(channel) };
    try {
      // A routed backend comes first, even for a channel that no widget has asked to store.
      const routed = this.hub?.persistence.resolveRoutedBackend({ consumer: this.id, key: channel, context });
      if (routed) return routed;
    } catch (error) {
      this.logError(`Persistence backend resolver failed for channel "${channel}"`, error);
      // After a failure the channel stays unstored; it doesn't fall back to the hub's own files.
      return undefined;
    }
    // Being on the list is enough by itself: after a restart no widget has made its request yet
    // when the channels are restored.
    if (!(context.requested && context.authorized) && !this.#persisted.has(channel)) return undefined;
    if (!this.#ownFiles) {
      this.logWarn(`Persist hint for channel "${channel}" is inert - no hub persistence available`);
    }
    return this.#ownFiles;
  }

  get #ownFiles(): HubBackend | undefined {
    return this.hub?.persistence.scopedView(this.id);
  }

  #startHydration(): void {
    // With neither a `hydrate` option nor a hub there is nothing to read, so the plugin counts as
    // hydrated at once.
    if (this.#options.hydrate || this.hub) this.#hydration = this.#hydrate();
    else this.#isHydrated = true;
  }

  async #hydrate(): Promise<void> {
    // The list is restored in full before the first store is created, as `#backendOf` consults it.
    for (const channel of await this.#persisted.restore()) {
      this.#stores.getState(channel);
      await this.#stores.whenHydrated(channel);
    }
    if (this.#options.hydrate) {
      this.log('Starting hydration...');
      try {
        const states = await this.#options.hydrate();
        // Comes after the stored states, so for a channel that has both, this state is set last.
        this.setAllStates(states);
        this.log('Hydration complete', Object.keys(states));
      } catch (error) {
        this.logError('Hydration failed', error);
      }
    }
    // Also reached when the `hydrate` option has failed, since that error is only logged.
    this.#isHydrated = true;
  }

  #forget(): void {
    // Unsubscribes first, so that no further patches create stores again. The scopes and the list
    // of persisted channels are left to `reset`.
    for (const unsubscribe of this.#topics.values()) unsubscribe();
    this.#topics.clear();
    this.#signals.clear();
    this.#stores.clear();
  }
}
