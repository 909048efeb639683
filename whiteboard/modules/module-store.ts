import { createStore, type StoreApi } from 'zustand/vanilla';

/** Told the whole new state and the whole previous one. */
export type StateListener<State> = (state: State, previous: State) => void;

/** What the host sees of a module: a snapshot of the engine's values, renewed when the engine tells of a change. */
export class ModuleStore<State extends object> {
  readonly #snapshot: () => State;
  readonly #store: StoreApi<State>;
  readonly #unsubscribeHost: (() => void) | undefined;

  /** The host hears at once where things stand, with the defaults as the state before. */
  constructor(snapshot: () => State, defaults: State, onChange?: StateListener<State>) {
    this.#snapshot = snapshot;
    this.#store = createStore(snapshot);
    this.#unsubscribeHost = onChange && this.#store.subscribe(onChange);
    onChange?.(this.#store.getState(), defaults);
  }

  getState(): State {
    return this.#store.getState();
  }

  setState(values: Partial<State>): void {
    this.#store.setState(values);
  }

  reset(state: State = this.#snapshot()): void {
    this.#store.setState({ ...state });
  }

  subscribe(listener: StateListener<State>): () => void {
    return this.#store.subscribe(listener);
  }

  destroy(): void {
    this.#unsubscribeHost?.();
  }
}
