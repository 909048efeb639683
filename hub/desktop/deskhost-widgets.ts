import type { Size } from '#common';
import {
  type HubWidgets,
  type OpenerOptions,
  type PluginRegistry,
  type WidgetInstance,
  WidgetStore,
  WidgetsModule,
  type WidgetTypeRecord,
  WidgetTypesModule,
  type WindowPatch,
  withoutHooks,
} from '#hub';
import type { DeskhostHubMessaging } from './deskhost-hub-messaging.ts';
import type { HubBounds } from './hub-bounds.ts';
import { createWidgetInstance } from './widget-instance.ts';

/** Creates and closes the windows of instances. Without it, a hub only has their records. */
export interface WindowLifecycle {
  /** `instance` is a copy, which the window code may change. */
  createWindow(instance: WidgetInstance): Promise<unknown>;
  destroyWindow(instanceId: string): void | Promise<void>;
}

export interface DeskhostWidgetsOptions {
  messaging: DeskhostHubMessaging;
  plugins: PluginRegistry;
  bounds: HubBounds;
  types: readonly WidgetTypeRecord[];
  viewport: Size;
  windowLifecycle?: WindowLifecycle | undefined;
  getLocale(): string;
}

/** Opens and closes widgets on the desktop, and updates their records when their windows and pages change. */
export class DeskhostWidgets extends WidgetsModule implements HubWidgets {
  readonly types: WidgetTypesModule;
  readonly #options: DeskhostWidgetsOptions;
  readonly #openedChannels = new Set<string>();
  readonly #removals = new Map<string, Promise<void>>();
  #viewport: Size;
  #lastOpening = 0;

  constructor(options: DeskhostWidgetsOptions) {
    const { messaging, plugins, types, bounds, viewport } = options;
    const store = new WidgetStore(types);
    super({ messaging, store, notifyWidgetConnected: (id) => plugins.notifyWidgetConnected(id) });
    this.types = new WidgetTypesModule(store);
    this.#options = options;
    this.#viewport = viewport;
    bounds.subscribe((value) => {
      store.setTypes(store.getTypes().map((type) => ({ ...type, bounds: value })));
      store.updateEachWidget((widget) => {
        widget.bounds = value;
      });
    });
  }

  setViewport(viewport: Size): void {
    this.#viewport = viewport;
  }

  async addOfType(type: string, options?: OpenerOptions): Promise<WidgetInstance> {
    const record = this.types.get().find((candidate) => candidate.type === type);
    if (!record) throw new Error(`Widget hub was not configured for type "${type}"`);
    return this.add(record, options);
  }

  /** Opens a widget. Returns the new instance's record when its window exists. */
  async add(type: WidgetTypeRecord, options: OpenerOptions = {}): Promise<WidgetInstance> {
    // Ids contain the time, so make it unique even for two widgets opened within one millisecond.
    this.#lastOpening = Math.max(Date.now(), this.#lastOpening + 1);
    const instance = createWidgetInstance(type, options, {
      now: this.#lastOpening,
      locale: this.#options.getLocale(),
      viewport: this.#viewport,
      bounds: this.#options.bounds.get(),
      widgets: this.getAll(),
    });
    const { instanceId } = instance;
    await this.#removals.get(instanceId);
    const opensChannel = !this.#openedChannels.has(instanceId);
    await this.#openChannel(instance);
    const live = this.getInstance(instanceId);
    // A second window with the id of a live widget would take over that one's channel.
    if (live) return live;
    try {
      this.store.insertWidget(instance);
    } catch (error) {
      if (opensChannel) await this.#closeChannel(instanceId);
      throw error;
    }
    this.store.raiseWidget(instanceId);
    try {
      await this.#options.windowLifecycle?.createWindow(structuredClone(this.getInstance(instanceId) ?? instance));
    } catch (error) {
      // A widget without a window would count towards its type's limit forever.
      if (this.isTracked(instanceId)) await this.remove(instanceId);
      throw error;
    }
    return this.getInstance(instanceId) ?? instance;
  }

  /** Closes a widget. Further calls while it is closing return the same promise. */
  remove(instanceId: string): Promise<void> {
    const running = this.#removals.get(instanceId);
    if (running) return running;
    if (!this.isTracked(instanceId)) {
      console.warn(`widget-hub-deskhost: widget instance "${instanceId}" not found`);
      return Promise.resolve();
    }
    const removal = this.#remove(instanceId).finally(() => this.#removals.delete(instanceId));
    this.#removals.set(instanceId, removal);
    return removal;
  }

  removeAll(excludeTypes: readonly string[] = []): void {
    for (const { instanceId, type } of this.getAll()) {
      if (excludeTypes.includes(type)) continue;
      this.remove(instanceId).catch((error) =>
        console.error(`widget-hub-deskhost: error removing "${instanceId}"`, error),
      );
    }
  }

  isTracked(instanceId: string): boolean {
    return this.getInstance(instanceId) !== undefined;
  }

  /** To be called when the widget's page has closed. */
  markChannelClosed(instanceId: string): void {
    this.#openedChannels.delete(instanceId);
    this.store.modifyWidget(instanceId, { readiness: 'disconnected' });
  }

  /** Opens the channel of a page that has reconnected. Returns false if it was open already. */
  async ensureChannel(instanceId: string): Promise<boolean> {
    const instance = this.getInstance(instanceId);
    if (!instance || this.#openedChannels.has(instanceId)) return false;
    await this.#openChannel(instance);
    return true;
  }

  /** Applies a change of the window to its record, and remembers the position and size for its type. */
  applyWindowPatch(instanceId: string, patch: WindowPatch): void {
    const instance = this.getInstance(instanceId);
    if (!instance) return;
    this.store.modifyWidget(instanceId, patch);
    const { position, size } = patch;
    if (position || size)
      this.store.updateType(instance.type, { ...(position && { position }), ...(size && { size }) });
  }

  useAll(): never {
    return withoutHooks('useAll');
  }

  useState(): never {
    return withoutHooks('useState');
  }

  protected override afterSetLoaded(instanceId: string): void {
    this.onWindowLoaded(instanceId);
  }

  async #remove(instanceId: string): Promise<void> {
    await this.#options.plugins.notifyWidgetDisconnected(instanceId);
    await this.#closeChannel(instanceId);
    this.store.removeWidget(instanceId);
    await this.#options.windowLifecycle?.destroyWindow(instanceId);
  }

  async #openChannel({ instanceId, capabilities }: WidgetInstance): Promise<void> {
    this.#openedChannels.add(instanceId);
    try {
      await this.messaging.service.openChannel(instanceId, { capabilities });
    } catch (error) {
      this.#openedChannels.delete(instanceId);
      throw error;
    }
  }

  async #closeChannel(instanceId: string): Promise<void> {
    this.#openedChannels.delete(instanceId);
    try {
      await this.messaging.service.closeChannel(instanceId);
    } catch (error) {
      console.warn(`widget-hub-deskhost: error closing channel "${instanceId}"`, error);
    }
  }
}
