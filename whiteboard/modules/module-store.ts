import { createStore, type StoreApi } from 'zustand/vanilla';

/** Gets the whole new state and the whole previous one. */
export type StateListener<State> = (state: State, previous: State) => void;

/** The state of a module for the host: a snapshot of the engine's values, updated when the engine reports a change. */
export class ModuleStore<State extends object> {
  readonly #snapshot: () => State;
  readonly #store: StoreApi<State>;
  readonly #unsubscribeHost: (() => void) | undefined;

  /** Tells the host the current state at once, with the defaults as the previous one. */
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
