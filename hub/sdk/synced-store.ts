import type { Remover } from '#common';
import {
  type MessageEnvelope,
  Replica,
  type ServedState,
  type StorePatch,
  SYNCED_STORE_CONFIRMED,
  SYNCED_STORE_GET_STATE,
  SYNCED_STORE_PATCHES,
  SYNCED_STORE_PLUGIN_ID,
  syncedStoreTopic,
} from '#hub';
import { WidgetPlugin } from './widget-plugin.ts';

export interface SyncedStoreOptions<State> {
  channel: string;
  defaultState?: State;
  /** "session" shares the store with other hubs. */
  scope?: string;
  /** Asks the hub to store the state permanently. */
  persist?: boolean;
  /** The state isn't shared outside the page. */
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
  readonly #replica: Replica<State>;
  readonly #store: Replica<State>['store'];
  #unsubscribe: Remover | undefined;
  /** True when the hub's state has arrived. Changes are only sent after that. */
  #started = false;
  #hubConfirms = false;
  #lastMessage: Promise<void> | undefined;
  #hasSnapshot = false;

  constructor(options: SyncedStoreOptions<State>) {
    super();
    if (!options?.channel) throw new Error('channel is required for SyncedStore');
    this.id = `${SYNCED_STORE_PLUGIN_ID}:${options.channel}`;
    this.#options = options;
    this.#replica = new Replica(options.defaultState);
    this.#store = this.#replica.store;
    // Synchronous changes are sent together, in one message.
    if (!options.localOnly) this.#replica.keepChanges(() => queueMicrotask(() => this.#sendChanges()));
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
    this.#started = true;
    this.#sendChanges();
  }

  /**
   * Whether the hub's state has arrived. Until then, and after a failed read, an empty field doesn't mean that nothing
   * is stored.
   */
  get hasSnapshot(): boolean {
    return this.#hasSnapshot;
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

  /** React hook: returns the state or a part of it. */
  useStore(): State;
  useStore<Part>(selector: (state: State) => Part): Part;
  useStore<Part>(selector?: (state: State) => Part): State | Part {
    return this.#store.useValue<State | Part>(selector ?? ((state) => state));
  }

  /** Resolves when the last change has been sent, because the SDK closes the channel next. */
  override async destroy(): Promise<void> {
    this.#unsubscribe?.();
    this.#sendChanges();
    await this.#lastMessage;
    this.#started = false;
    this.#store.destroy();
  }

  /** Reads the hub's state. If the hub doesn't respond, the store continues with its default state. */
  async #takeSnapshot(): Promise<void> {
    const { channel, defaultState, scope, persist } = this.#options;
    const request = { channel, defaultState, scope, ...(persist && { persist: true }) };
    try {
      const { state, confirms } = await this.invokeHub<Partial<ServedState<State>>>(SYNCED_STORE_GET_STATE, request);
      this.#hubConfirms = confirms === true;
      this.#replica.takeSnapshot(state);
      this.#hasSnapshot = true;
      this.log('Synced store initialized');
    } catch (error) {
      this.logError('Failed to fetch initial synced-store state', error);
      this.#replica.takeSnapshot(undefined);
    }
  }

  #sendChanges(): void {
    if (!this.#started) return;
    const patches = this.#replica.takeChanges({ confirmed: this.#hubConfirms });
    if (patches.length === 0) return;
    const topic = syncedStoreTopic(this.#options.channel, this.#options.scope);
    this.#lastMessage = this.messaging?.publish(topic, SYNCED_STORE_PATCHES, { patches }).then((sent) => {
      // The hub can't confirm changes that weren't sent.
      if (!sent) this.#replica.confirmChanges();
    });
  }

  #receive({ type, data }: MessageEnvelope): void {
    if (type === SYNCED_STORE_CONFIRMED) this.#replica.confirmChanges();
    const { patches } = (data ?? {}) as { patches?: readonly StorePatch[] };
    if (type !== SYNCED_STORE_PATCHES || !patches?.length) return;
    this.#replica.receive(patches);
    if (this.#options.debug) this.log('Applied state changes from peers');
  }
}
