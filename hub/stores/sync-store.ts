import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { Emitter, type Remover } from '#common';
import { applyChange, recordChange, type StorePatch } from './patches.ts';
import type { StorageBridge } from './persisted-sync-storage.ts';
import { sameData } from './same-data.ts';
import { StorePersistence } from './store-persistence.ts';

export type SyncSubscriber = (patches: readonly StorePatch[]) => void;

export interface SyncStoreOptions<State> {
  storage?: StorageBridge<State> | undefined;
  /** The storage is added later, with `attachStorage`. */
  attachableStorage?: boolean;
}

/**
 * A state that reports its local changes as patches. Patches of others are applied without a report, so that they are
 * never sent back.
 */
export class SyncStore<State extends object = Record<string, unknown>> {
  readonly #container: StoreApi<State>;
  readonly #attachable: boolean;
  readonly #events = new Emitter<{
    state: [state: State, previous: State];
    change: [patches: readonly StorePatch[]];
  }>();
  #bridge: StorageBridge<State> | undefined;
  #persistence: StorePersistence<State> | undefined;

  constructor(initialState = {} as State, { storage, attachableStorage = false }: SyncStoreOptions<State> = {}) {
    this.#container = createStore<State>(() => initialState);
    this.#container.subscribe((state, previous) => this.#events.emit('state', state, previous));
    this.#attachable = attachableStorage && !storage;
    if (storage && !this.#bind(storage).skipHydration) void this.#persistence?.hydrate();
  }

  static create<State extends object>(initialState?: State, options?: SyncStoreOptions<State>): SyncStore<State> {
    return new SyncStore(initialState, options);
  }

  getState(): State {
    return this.#container.getState();
  }

  getInitialState(): State {
    return this.#container.getInitialState();
  }

  /** Sets some fields of the state. Lists are replaced as a whole. */
  setState(partial: Partial<State>, notify = true): void {
    const current = this.getState();
    const changed = (Object.keys(partial) as (keyof State)[]).filter(
      (field) => !(field in current) || !sameData(current[field], partial[field]),
    );
    if (changed.length === 0) return;
    this.#change((draft) => {
      for (const field of changed) draft[field] = partial[field] as State[keyof State];
    }, notify);
  }

  updateState(recipe: (draft: State) => void): void {
    this.#change(recipe, true);
  }

  synchronizeState(patches: readonly StorePatch[] | undefined): void {
    if (patches?.length) this.#commit(applyChange(this.getState(), patches));
  }

  resetState(state: Partial<State>): void {
    this.#commit({ ...this.getState(), ...state });
  }

  /** Calls the listener after every change, whatever caused it, with the new and the previous state. */
  subscribe(listener: (state: State, previous: State) => void): Remover {
    return this.#events.on('state', listener);
  }

  /** Calls the subscriber with the patches of every local change, while the state is still the previous one. */
  subscribeSyncs(subscriber: SyncSubscriber): Remover {
    return this.#events.on('change', subscriber);
  }

  getStore(): StoreApi<State> {
    return this.#container;
  }

  /** React hook: returns the state or a part of it, and renders the component again when that changes. */
  useValue(): State;
  useValue<Part>(selector: (state: State) => Part): Part;
  useValue<Part>(selector?: (state: State) => Part): State | Part {
    return useStore(this.#container, useShallow<State, State | Part>(selector ?? ((state) => state)));
  }

  hasPersistence(): boolean {
    return this.#bridge !== undefined;
  }

  hasHydrated(): boolean {
    return this.#persistence?.hydrated ?? true;
  }

  /** Waits for the first read of the stored record, if one was started. */
  async whenHydrated(): Promise<void> {
    await this.#persistence?.firstRead;
  }

  async clearPersistence(): Promise<void> {
    if (!this.#persistence) return warnWithoutPersistence('clearPersistence');
    await this.#persistence.clear();
  }

  async rehydratePersistence(): Promise<void> {
    if (!this.#persistence) return warnWithoutPersistence('rehydratePersistence');
    await this.#persistence.hydrate();
  }

  async attachStorage(storage: StorageBridge<State>): Promise<void> {
    if (!this.#attachable) {
      throw new Error(
        'attachStorage() requires a store created with the attachableStorage option (new SyncStore(state, { attachableStorage: true })) - other stores bind storage at construction',
      );
    }
    if (this.#bridge) throw new Error('attachStorage() called twice - the storage bridge is single-shot');
    this.#bind(storage);
    await this.#persistence?.hydrate();
  }

  /** Returns the stored state, if there is one with this store's version. */
  async readPersistedSnapshot(): Promise<Partial<State> | undefined> {
    return this.#persistence?.read();
  }

  destroy(): void {
    this.#events.removeAllListeners();
    this.#bridge?.dispose?.();
  }

  #bind(storage: StorageBridge<State>) {
    const options = storage.getPersistOptions();
    this.#bridge = storage;
    this.#persistence = new StorePersistence(this.#container, options);
    return options;
  }

  #change(recipe: (draft: State) => void, notify: boolean): void {
    const { next, patches } = recordChange(this.getState(), recipe);
    if (notify && patches.length > 0) this.#events.emit('change', patches);
    this.#commit(next);
  }

  #commit(next: State): void {
    if (next === this.getState()) return;
    this.#container.setState(next, true);
    this.#persistence?.save();
  }
}

function warnWithoutPersistence(operation: string): void {
  console.warn(`${operation} called on a store without persistence enabled`);
}
