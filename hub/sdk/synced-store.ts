import type { Remover } from '#common';
import {
  type MessageEnvelope,
  type StorePatch,
  StoreProjector,
  SYNCED_STORE_GET_STATE,
  SYNCED_STORE_PATCHES,
  SYNCED_STORE_PLUGIN_ID,
  SyncStore,
  syncedStoreTopic,
} from '#hub';
import { WidgetPlugin } from './widget-plugin.ts';

export interface SyncedStoreOptions<State> {
  channel: string;
  defaultState?: State;
  /** "session" shares the store with other hubs. */
  scope?: string;
  /** Asks the hub to keep the state. */
  persist?: boolean;
  /** The store never leaves the page. */
  localOnly?: boolean;
  debug?: boolean;
}

/** A state that all widgets on its channel share. */
export class SyncedStore<State extends object = Record<string, unknown>> extends WidgetPlugin {
  readonly id: string;
  readonly name = 'Synced Store';
  readonly version = '1.0.0';
  override readonly description = 'Synchronized state management across widget instances';
  readonly #options: SyncedStoreOptions<State>;
  readonly #store: SyncStore<State>;
  /** What arrived before the snapshot; afterwards patches are applied as they come. */
  #early: StorePatch[] | undefined = [];
  #unsubscribe: Remover | undefined;
  #publisher: StoreProjector<State> | undefined;
  #lastMessage: Promise<boolean> | undefined;

  constructor(options: SyncedStoreOptions<State>) {
    super();
    if (!options?.channel) throw new Error('channel is required for SyncedStore');
    this.id = `${SYNCED_STORE_PLUGIN_ID}:${options.channel}`;
    this.#options = options;
    this.#store = new SyncStore<State>(options.defaultState);
  }

  override get hubPluginId(): string {
    return SYNCED_STORE_PLUGIN_ID;
  }

  override async isAvailable(): Promise<boolean> {
    return this.#options.localOnly === true || super.isAvailable();
  }

  override async initialize(): Promise<void> {
    const { channel, scope, localOnly } = this.#options;
    this.log('Initializing synced store plugin', `channel: ${channel}`);
    if (localOnly) {
      this.log('Local-only mode: skipping hub state fetch');
      return;
    }
    await this.waitForReady();
    const topic = syncedStoreTopic(channel, scope);
    this.#unsubscribe = this.messaging?.subscribe(topic, (frame) => this.#receive(frame));
    await this.#takeSnapshot();
    // What changes in one go travels as one message.
    this.#publisher = new StoreProjector({
      source: {
        getSnapshot: () => this.#store.getState(),
        subscribePatches: (listener) => this.#store.subscribeSyncs(listener),
        dispose: () => this.#store.destroy(),
      },
      publish: (patches) => {
        this.#lastMessage = this.messaging?.publish(topic, SYNCED_STORE_PATCHES, { patches });
      },
    });
  }

  getState(): State {
    return this.#store.getState();
  }

  setState(partial: Partial<State>): void {
    this.#store.setState(partial);
  }

  updateState(recipe: (draft: State) => void): void {
    this.#store.updateState(recipe);
  }

  subscribe(listener: (state: State, previous: State) => void): Remover {
    return this.#store.subscribe(listener);
  }

  /** For components: the state or a part of it. */
  useStore(): State;
  useStore<Part>(selector: (state: State) => Part): Part;
  useStore<Part>(selector?: (state: State) => Part): State | Part {
    return this.#store.useValue<State | Part>(selector ?? ((state) => state));
  }

  /** Ends when the last change is on its way: the SDK closes the channel next. */
  override async destroy(): Promise<void> {
    this.#unsubscribe?.();
    this.#publisher?.flush();
    await this.#lastMessage;
    this.#publisher?.dispose();
    this.#store.destroy();
  }

  /** Without an answer the store goes on with its default state. */
  async #takeSnapshot(): Promise<void> {
    const { channel, defaultState, scope, persist } = this.#options;
    const request = { channel, defaultState, scope, ...(persist && { persist: true }) };
    try {
      const { state } = await this.invokeHub<{ state?: State }>(SYNCED_STORE_GET_STATE, request);
      if (state) this.#store.resetState(state);
      for (const patch of this.#early ?? []) this.#store.synchronizeState([patch]);
      this.log('Synced store initialized');
    } catch (error) {
      this.logError('Failed to fetch initial synced-store state', error);
    } finally {
      this.#early = undefined;
    }
  }

  #receive({ type, data }: MessageEnvelope): void {
    const { patches } = (data ?? {}) as { patches?: readonly StorePatch[] };
    if (type !== SYNCED_STORE_PATCHES || !patches?.length) return;
    if (this.#early) {
      this.#early.push(...patches);
      return;
    }
    this.#store.synchronizeState(patches);
    if (this.#options.debug) this.log('Applied state changes from peers');
  }
}
