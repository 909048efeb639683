/*
 * Holds one synchronised store for each string key and hands calls over to it. Reading, changing
 * or subscribing by key goes through one lookup that creates a missing store, whereas deletion and
 * the persistence calls leave a missing key missing. A store takes its initial state and storage
 * at creation, so a factory affects just the keys first used after it was registered. Each store's
 * published patches are passed on with their key to one shared emitter, which lets a listener
 * follow stores that don't exist yet.
 */
import { Emitter, type Remover } from '#common';
import type { StorePatch } from './patches.ts';
import type { StorageBridge } from './persisted-sync-storage.ts';
import { SyncStore, type SyncSubscriber } from './sync-store.ts';

export interface KeyedPatches {
  key: string;
  patches: readonly StorePatch[];
}

export type PersistFactory<State> = (key: string) => StorageBridge<State> | undefined;
export type InitialStateFactory<State> = (
  key: string,
) => Partial<State> | undefined | Promise<Partial<State> | undefined>;

/** Stores by key. Each is created when it is first used. */
export class MultiSyncStore<State extends object = Record<string, unknown>> {
  readonly #stores = new Map<string, SyncStore<State>>();
  /**
   * Kept after construction, so that a key that was deleted starts from its initial state when it
   * is used again.
   */
  readonly #initialStates: Readonly<Record<string, State>>;
  readonly #events = new Emitter<{ change: [change: KeyedPatches] }>();
  #persistFactory: PersistFactory<State> | undefined;
  #initialStateFactory: InitialStateFactory<State> | undefined;

  constructor(initialStates: Readonly<Record<string, State>> = {}) {
    this.#initialStates = initialStates;
    // Runs before a factory can be registered, so these stores get neither storage nor a loaded
    // state unless they are deleted and created again.
    for (const key of Object.keys(initialStates)) this.#store(key);
  }

  static create<State extends object>(initialStates?: Readonly<Record<string, State>>): MultiSyncStore<State> {
    return new MultiSyncStore(initialStates);
  }

  getState(key: string): State {
    return this.#store(key).getState();
  }

  /**
   * Unlike in `SyncStore`, a change isn't published to sync subscribers unless `notify` is true.
   * Listeners of `subscribe` hear it either way.
   */
  setState(key: string, partial: Partial<State>, notify = false): void {
    this.#store(key).setState(partial, notify);
  }

  updateState(key: string, recipe: (draft: State) => void): void {
    this.#store(key).updateState(recipe);
  }

  updateEachState(recipe: (draft: State, key: string) => void): void {
    for (const [key, store] of this.#stores) store.updateState((draft) => recipe(draft, key));
  }

  synchronizeState(key: string, patches: readonly StorePatch[] | undefined): void {
    this.#store(key).synchronizeState(patches);
  }

  subscribe(key: string, listener: (state: State, previous: State) => void): Remover {
    return this.#store(key).subscribe(listener);
  }

  subscribeStoreSync(key: string, subscriber: SyncSubscriber): Remover {
    return this.#store(key).subscribeSyncs(subscriber);
  }

  /** Listens to the local changes of all stores, including those created later. */
  subscribeSyncs(subscriber: (change: KeyedPatches) => void): Remover {
    return this.#events.on('change', subscriber);
  }

  useValue(key: string): State;
  useValue<Part>(key: string, selector: (state: State) => Part): Part;
  useValue<Part>(key: string, selector?: (state: State) => Part): State | Part {
    return this.#store(key).useValue<State | Part>(selector ?? ((state) => state));
  }

  getAllStates(): Record<string, State> {
    return Object.fromEntries([...this.#stores].map(([key, store]) => [key, store.getState()]));
  }

  getAllValues(): State[] {
    return [...this.#stores.values()].map((store) => store.getState());
  }

  getStoreKeys(): string[] {
    return [...this.#stores.keys()];
  }

  hasStore(key: string): boolean {
    return this.#stores.has(key);
  }

  /**
   * Listeners registered for this key belong to the destroyed store, and aren't moved to the one
   * that a later use of the key creates.
   */
  deleteStore(key: string): boolean {
    this.#stores.get(key)?.destroy();
    return this.#stores.delete(key);
  }

  /**
   * A key without a store has nothing to load and counts as hydrated; asking doesn't create the
   * store.
   */
  hasHydrated(key: string): boolean {
    return this.#stores.get(key)?.hasHydrated() ?? true;
  }

  async whenHydrated(key: string): Promise<void> {
    await this.#stores.get(key)?.whenHydrated();
  }

  async clearPersistence(key: string): Promise<void> {
    await this.#stores.get(key)?.clearPersistence();
  }

  async rehydratePersistence(key: string): Promise<void> {
    await this.#stores.get(key)?.rehydratePersistence();
  }

  async clearPersistenceAll(): Promise<void> {
    await Promise.all([...this.#stores.values()].map((store) => store.clearPersistence()));
  }

  async rehydratePersistenceAll(): Promise<void> {
    await Promise.all([...this.#stores.values()].map((store) => store.rehydratePersistence()));
  }

  onCreateStorePersist(factory: PersistFactory<State>): this {
    this.#persistFactory = factory;
    return this;
  }

  onStoreCreateInitialState(factory: InitialStateFactory<State>): this {
    this.#initialStateFactory = factory;
    return this;
  }

  clear(): void {
    for (const key of this.getStoreKeys()) this.deleteStore(key);
  }

  destroy(): void {
    this.clear();
    this.#events.removeAllListeners();
  }

  #store(key: string): SyncStore<State> {
    return this.#stores.get(key) ?? this.#create(key);
  }

  #create(key: string): SyncStore<State> {
    // A plain lookup would find inherited members for a key such as `toString` and use them as a
    // state.
    const initial = Object.hasOwn(this.#initialStates, key) ? this.#initialStates[key] : undefined;
    const store = new SyncStore<State>(initial, { storage: this.#persistFactory?.(key) });
    if (this.#initialStateFactory) void applyInitialState(store, key, this.#initialStateFactory);
    store.subscribeSyncs((patches) => this.#events.emit('change', { key, patches }));
    this.#stores.set(key, store);
    return store;
  }
}

async function applyInitialState<State extends object>(
  store: SyncStore<State>,
  key: string,
  factory: InitialStateFactory<State>,
): Promise<void> {
  // A failed load is logged here because the caller doesn't wait for the promise, and a rejection
  // would go unhandled.
  try {
    const state = await factory(key);
    // The loaded state isn't a local change, so it isn't published.
    if (state) store.setState(state, false);
  } catch (error) {
    console.error(`Error loading initial state for store "${key}":`, error);
  }
}
