import { createStore, type StoreApi } from 'zustand/vanilla';

/** One field of the page's store, which only the actions here can change. */
export abstract class StoreSlice<Field extends string, State extends object> {
  protected readonly store: StoreApi<State>;

  constructor(appStore: Pick<StoreApi<Record<Field, State>>, 'setState'>, field: Field, defaults: State) {
    this.store = createStore(() => ({ ...defaults }));
    this.store.subscribe((state) => appStore.setState({ [field]: state } as Record<Field, State>));
  }
}
