import type { WidgetTypeRecord } from '../stores/widget-records.ts';
import type { WidgetStore } from '../stores/widget-store.ts';

/** The catalog of widget types in the widget store. */
export class WidgetTypesModule {
  readonly #store: WidgetStore;

  constructor(store: WidgetStore) {
    this.#store = store;
  }

  get(): readonly WidgetTypeRecord[] {
    return this.#store.getTypes();
  }

  set(types: readonly WidgetTypeRecord[]): void {
    this.#store.setTypes(types);
  }

  add(type: WidgetTypeRecord): void {
    this.#store.addWidgetType(type);
  }

  remove(type: string): void {
    this.#store.removeWidgetType(type);
  }

  useAll(): never {
    return withoutHooks('useAll');
  }
}

/** Throws: the main process has no components, so it can't use state hooks. */
export function withoutHooks(name: string): never {
  throw new Error(`widget-hub-sdk: hook '${name}' is not supported in a headless hub context`);
}
