import { type StorePatch, SyncStore, type WidgetInstance } from '#hub';

export interface WidgetMeta extends Partial<WidgetInstance> {
  /** Whether the widget's start succeeded; undefined while it is starting. */
  initialized?: boolean;
}

/** The page's own instance record, which the hub keeps up to date. */
export class WidgetMetaStore {
  readonly #store = new SyncStore<WidgetMeta>({});

  get(): WidgetMeta {
    return this.#store.getState();
  }

  /** React hook: returns the record or a part of it. */
  readonly use = this.#store.useValue.bind(this.#store) as SyncStore<WidgetMeta>['useValue'];

  set(fields: WidgetMeta): void {
    this.#store.resetState(fields);
  }

  apply(patches: readonly StorePatch[]): void {
    this.#store.synchronizeState(patches);
  }

  destroy(): void {
    this.#store.destroy();
  }
}
