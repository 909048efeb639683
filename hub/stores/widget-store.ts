/*
 * Keeps widget data at two levels: a store for each live instance, and a main record with the
 * catalog and a list of the instances. The instance stores are the source: changes made through
 * the class go there first, then the list is rebuilt from them for subscribers and hooks of the
 * main record. Inserting, removing and setting types also recompute the canAddMoreOfType flags
 * from the number of instances. Storage and initial state can be added later through factories,
 * which get either the main key or an instance id.
 */
import type { Remover } from '#common';
import { type InitialStateFactory, type KeyedPatches, MultiSyncStore } from './multi-sync-store.ts';
import type { StorageBridge } from './persisted-sync-storage.ts';
import { SyncStore } from './sync-store.ts';
import { computeLayerOffsets } from './widget-layers.ts';
import type { WidgetInstance, WidgetTypeRecord } from './widget-records.ts';

/**
 * The key with which the factories are asked for the main record. An instance with this id gets
 * neither storage nor initial state from them.
 */
export const WIDGET_STORE_KEY = 'main';

export interface WidgetStoreState {
  /** The catalog, in display order. */
  types: readonly WidgetTypeRecord[];
  /** The live instances, in the order of their creation. */
  widgets: readonly WidgetInstance[];
}

type MainStorage = StorageBridge<WidgetStoreState>;
type InstanceStorage = StorageBridge<WidgetInstance>;

/**
 * The hub's catalog of widget types and its live instances. It enforces the maximum number of instances of each type.
 */
export class WidgetStore {
  /**
   * Not readonly, because onCreateStorePersist puts a new store here. Read the field each time,
   * since a kept reference would point to the destroyed store.
   */
  widgetStore: SyncStore<WidgetStoreState>;
  readonly instanceStore = new MultiSyncStore<WidgetInstance>();
  seedWidgetTypes: readonly WidgetTypeRecord[];

  constructor(seedWidgetTypes: readonly WidgetTypeRecord[] = []) {
    this.seedWidgetTypes = [...seedWidgetTypes];
    this.widgetStore = new SyncStore(seedState(this.seedWidgetTypes));
  }

  static create(seedWidgetTypes?: readonly WidgetTypeRecord[]): WidgetStore {
    return new WidgetStore(seedWidgetTypes);
  }

  getTypes(): readonly WidgetTypeRecord[] {
    return this.widgetStore.getState().types;
  }

  getWidgets(): readonly WidgetInstance[] {
    return this.widgetStore.getState().widgets;
  }

  getWidget(instanceId: string): WidgetInstance | undefined {
    return this.instanceStore.hasStore(instanceId) ? this.instanceStore.getState(instanceId) : undefined;
  }

  getWidgetsOfType(type: string, exceptId?: string): WidgetInstance[] {
    return this.getWidgets().filter((widget) => widget.type === type && widget.instanceId !== exceptId);
  }

  /**
   * Adds an instance, or updates the one with the same id. Unknown and disabled types are refused
   * in both cases, but the limit holds only for new ids: with maximumInstances 2 and two live
   * instances, a third id throws, while a known one passes.
   */
  insertWidget(widget: WidgetInstance): void {
    const type = this.#type(widget.type);
    if (!type) throw new Error(`Widget store is not configured for type "${widget.type}"`);
    if (type.disabled) throw new Error(`Widget type "${widget.type}" is disabled and cannot be instantiated`);
    // Must be read before setState, after which the id has a store and no longer looks new.
    const isNew = !this.instanceStore.hasStore(widget.instanceId);
    if (isNew && !this.canAddMoreOfType(widget.type)) {
      throw new Error(`Cannot add more instances of widget type "${widget.type}"`);
    }
    this.instanceStore.setState(widget.instanceId, widget);
    if (isNew) this.#refreshFlags();
    this.#syncList();
  }

  removeWidget(instanceId: string): void {
    if (!this.instanceStore.deleteStore(instanceId)) return;
    // Runs after the store is gone, so that a type at its limit opens again: with a maximum of 2,
    // the count falls from 2 to 1 and the flag becomes true.
    this.#refreshFlags();
    this.#syncList();
  }

  updateWidget(instanceId: string, recipe: (widget: WidgetInstance) => void): void {
    if (!this.instanceStore.hasStore(instanceId)) return;
    this.instanceStore.updateState(instanceId, recipe);
    this.#syncList();
  }

  modifyWidget(instanceId: string, partial: Partial<WidgetInstance>): void {
    if (!this.instanceStore.hasStore(instanceId)) return;
    this.instanceStore.setState(instanceId, partial, true);
    this.#syncList();
  }

  updateEachWidget(recipe: (widget: WidgetInstance, instanceId: string) => void): void {
    this.instanceStore.updateEachState(recipe);
    this.#syncList();
  }

  /** Raises an instance to the top of its layer. Does nothing if it is there already. */
  raiseWidget(instanceId: string): void {
    if (!this.instanceStore.hasStore(instanceId)) return;
    const widgets = this.getWidgets();
    // The layer comes from the current catalog and is set on copies, so the instances keep their
    // own stackingLayer. An instance whose type was removed is ranked by its own fields.
    const layered = widgets.map((widget) => {
      const type = this.#type(widget.type);
      return type ? { ...widget, stackingLayer: type.stackingLayer } : widget;
    });
    // With two ordinary widgets at 1 and 2, raising the first moves it to 2 and the other to 1.
    // Raising the second yields the offsets they already have, so the check below returns.
    const offsets = computeLayerOffsets(layered, instanceId);
    if (widgets.every((widget) => widget.zIndexOffset === offsets.get(widget.instanceId))) return;
    this.updateEachWidget((widget, id) => {
      const offset = offsets.get(id);
      if (offset !== undefined && widget.zIndexOffset !== offset) widget.zIndexOffset = offset;
    });
  }

  setTypes(types: readonly WidgetTypeRecord[]): void {
    this.widgetStore.setState({ types });
    this.#refreshFlags();
  }

  /**
   * An unknown type changes nothing. The canAddMoreOfType flags are not recomputed here; after a
   * new maximumInstances, updateInstanceCounts does that.
   */
  updateType(type: string, partial: Partial<WidgetTypeRecord>): void {
    this.widgetStore.updateState(({ types }) => {
      const record = types.find((candidate) => candidate.type === type);
      if (record) Object.assign(record, partial);
    });
  }

  addWidgetType(type: WidgetTypeRecord): void {
    if (this.canAddType(type.type)) {
      console.warn(`Widget type "${type.type}" already exists in the store`);
      return;
    }
    this.setTypes([...this.getTypes(), type]);
  }

  /** Removes a type from the catalog. Its live instances stay. */
  removeWidgetType(type: string): void {
    this.setTypes(this.getTypes().filter((candidate) => candidate.type !== type));
  }

  canAddMoreOfType(type: string): boolean {
    return this.countOfType(type) < this.maxOfType(type);
  }

  /**
   * Returns true if the catalog already has the type, which is why addWidgetType refuses on true.
   */
  canAddType(type: string): boolean {
    return this.#type(type) !== undefined;
  }

  /**
   * Counts the instance stores, not the main record's list, which lags behind while an insertion
   * or removal is under way.
   */
  countOfType(type: string): number {
    return this.instanceStore.getAllValues().filter((widget) => widget.type === type).length;
  }

  /**
   * Unknown types and records without a maximum have no limit. A maximum of 0 is kept, so that no
   * instance can be added.
   */
  maxOfType(type: string): number {
    return this.#type(type)?.maximumInstances ?? Number.POSITIVE_INFINITY;
  }

  updateInstanceCounts(): void {
    this.#refreshFlags();
  }

  /**
   * Drops the instances and returns the catalog to the seed, without the changes made since. Types
   * passed here also become the seed of later calls.
   */
  reseed(types?: readonly WidgetTypeRecord[]): void {
    if (types) this.seedWidgetTypes = [...types];
    this.instanceStore.clear();
    this.widgetStore.setState(seedState(this.seedWidgetTypes));
  }

  /**
   * The listener also runs when only the catalog changed; subscribeTypes, in contrast, compares
   * its list with the previous one.
   */
  subscribeWidgets(listener: (widgets: readonly WidgetInstance[]) => void): Remover {
    return this.widgetStore.subscribe(({ widgets }) => listener(widgets));
  }

  subscribeTypes(listener: (types: readonly WidgetTypeRecord[]) => void): Remover {
    return this.widgetStore.subscribe(({ types }, previous) => {
      if (types !== previous.types) listener(types);
    });
  }

  subscribeWidgetSyncs(listener: (change: KeyedPatches) => void): Remover {
    return this.instanceStore.subscribeSyncs(listener);
  }

  /**
   * React hook. The selected part is compared shallowly, so a selector may build a new array of
   * the same items without causing a render.
   */
  useState<Part>(selector: (state: WidgetStoreState) => Part): Part {
    return this.widgetStore.useValue(selector);
  }

  useWidgets(): readonly WidgetInstance[] {
    return this.widgetStore.useValue((state) => state.widgets);
  }

  useTypes(): readonly WidgetTypeRecord[] {
    return this.widgetStore.useValue((state) => state.types);
  }

  /**
   * Adds persistence to the main record and to each instance that is created later, if the factory returns a storage.
   * This ends all subscriptions to the main record, so it must be called before any are made.
   */
  onCreateStorePersist(factory: (key: string) => MainStorage | InstanceStorage | undefined): this {
    this.instanceStore.onCreateStorePersist((key) =>
      key === WIDGET_STORE_KEY ? undefined : (factory(key) as InstanceStorage | undefined),
    );
    const storage = factory(WIDGET_STORE_KEY) as MainStorage | undefined;
    if (storage) {
      const previous = this.widgetStore;
      // The current state becomes the new store's initial state. Reading the storage starts right
      // here, unless its options skip hydration.
      this.widgetStore = new SyncStore(previous.getState(), { storage });
      previous.destroy();
    }
    return this;
  }

  onStoreCreateInitialState(factory: InitialStateFactory<WidgetStoreState | WidgetInstance>): this {
    this.instanceStore.onStoreCreateInitialState((key) =>
      key === WIDGET_STORE_KEY ? undefined : (factory(key) as ReturnType<InitialStateFactory<WidgetInstance>>),
    );
    void this.#loadInitialState(factory as InitialStateFactory<WidgetStoreState>);
    return this;
  }

  hasWidgetPersistence(): boolean {
    return this.widgetStore.hasPersistence();
  }

  clearWidgetPersistence(): Promise<void> {
    return this.widgetStore.clearPersistence();
  }

  rehydrateWidgetPersistence(): Promise<void> {
    return this.widgetStore.rehydratePersistence();
  }

  /**
   * Covers the instances only; clearWidgetPersistence does the same for the main record.
   */
  clearPersistenceAll(): Promise<void> {
    return this.instanceStore.clearPersistenceAll();
  }

  rehydratePersistenceAll(): Promise<void> {
    return this.instanceStore.rehydratePersistenceAll();
  }

  clearPersistence(instanceId: string): Promise<void> {
    return this.instanceStore.clearPersistence(instanceId);
  }

  rehydratePersistence(instanceId: string): Promise<void> {
    return this.instanceStore.rehydratePersistence(instanceId);
  }

  destroy(): void {
    this.instanceStore.destroy();
    this.widgetStore.destroy();
  }

  #type(type: string): WidgetTypeRecord | undefined {
    return this.getTypes().find((candidate) => candidate.type === type);
  }

  /**
   * Equal data makes setState return early, so repeated calls do not wake the subscribers.
   */
  #syncList(): void {
    this.widgetStore.setState({ widgets: this.instanceStore.getAllValues() });
  }

  #refreshFlags(): void {
    this.updateEachWidget((widget) => {
      widget.canAddMoreOfType = this.canAddMoreOfType(widget.type);
    });
    this.widgetStore.updateState(({ types }) => {
      for (const type of types) type.canAddMoreOfType = this.canAddMoreOfType(type.type);
    });
  }

  /**
   * Nobody awaits this call, so a failing factory is logged here instead of becoming an unhandled
   * rejection.
   */
  async #loadInitialState(factory: InitialStateFactory<WidgetStoreState>): Promise<void> {
    try {
      const state = await factory(WIDGET_STORE_KEY);
      // Not reported as a local change. The field is read after the wait, so the state reaches the
      // new store if onCreateStorePersist replaced the old one meanwhile.
      if (state) this.widgetStore.setState(state, false);
    } catch (error) {
      console.error('Error loading initial state for widget store:', error);
    }
  }
}

/**
 * Copies each record, so that the flag is not written into the seed. It starts as true because
 * there are no instances yet.
 */
function seedState(types: readonly WidgetTypeRecord[]): WidgetStoreState {
  return { types: types.map((type) => ({ ...type, canAddMoreOfType: true })), widgets: [] };
}
