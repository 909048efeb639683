import { Emitter, type Remover } from '#common';
import type { WidgetInstance, WidgetTypeRecord } from '../stores/widget-records.ts';
import type { WidgetStore } from '../stores/widget-store.ts';
import type { HubMessaging } from './hub-messaging.ts';
import { MetadataMessage } from './metadata-message.ts';
import type { WidgetTypesModule } from './widget-types-module.ts';

const READY_TIMEOUT = 10_000;

export interface WidgetsModuleOptions {
  messaging: HubMessaging;
  store: WidgetStore;
  notifyWidgetConnected(instanceId: string): Promise<void>;
}

export interface WidgetError {
  instanceId: string;
  error: unknown;
}

/** The options for opening a widget. */
export interface OpenerOptions {
  /** Query parameters for the widget's page. */
  routeParams?: Readonly<Record<string, unknown>>;
  /** The part after the type in the new instance's id; by default the time of its creation. */
  instanceId?: string | number;
  /** The widget that the new one is placed beside. */
  widgetMetadata?: Partial<Pick<WidgetInstance, 'position' | 'size'>>;
  showWindowMode?: string;
  hideSplashMode?: string;
  tags?: unknown;
}

/** The widgets module of a hub that can open and close widgets. */
export interface HubWidgets extends WidgetsModule {
  readonly types: WidgetTypesModule;
  addOfType(type: string, options?: OpenerOptions): Promise<WidgetInstance>;
  remove(instanceId: string): Promise<void>;
  /** Starts to remove all widgets, and doesn't wait for that. */
  removeAll(excludeTypes?: readonly string[]): void;
}

/** The live widgets and their readiness. Changes of their records are sent to their pages. */
export class WidgetsModule {
  readonly store: WidgetStore;
  protected readonly messaging: HubMessaging;
  readonly #notifyWidgetConnected: WidgetsModuleOptions['notifyWidgetConnected'];
  readonly #removers: Remover[];
  readonly #waiters = new Map<string, Set<() => void>>();
  readonly #events = new Emitter<{ ready: [ready: { instanceId: string }]; error: [failure: WidgetError] }>();

  constructor({ messaging, store, notifyWidgetConnected }: WidgetsModuleOptions) {
    this.messaging = messaging;
    this.store = store;
    this.#notifyWidgetConnected = notifyWidgetConnected;
    this.#removers = [
      store.subscribeWidgetSyncs((change) => {
        void messaging.sendToWidget(change.key, MetadataMessage.Update, change);
      }),
      messaging.onMessage(MetadataMessage.Request, ({ channel }) => {
        const widget = channel && this.getInstance(channel);
        if (widget) void messaging.sendToWidget(channel, MetadataMessage.Response, widget);
      }),
      messaging.onMessage(MetadataMessage.AppLoaded, ({ channel }) => {
        if (channel) this.setLoaded(channel);
      }),
    ];
  }

  getInstance(instanceId: string): WidgetInstance | undefined {
    return this.store.getWidget(instanceId);
  }

  getCapabilities(instanceId: string): readonly string[] | undefined {
    return this.getInstance(instanceId)?.capabilities;
  }

  getOfType(type: string, exceptId?: string): readonly WidgetInstance[] {
    return this.store.getWidgetsOfType(type, exceptId);
  }

  getAll(): readonly WidgetInstance[] {
    return this.store.getWidgets();
  }

  /** Calls the listener when widgets are added or removed, or when their order changes. */
  onInstancesChanged(listener: (widgets: readonly WidgetInstance[]) => void): Remover {
    const idsOf = (widgets: readonly WidgetInstance[]) => JSON.stringify(widgets.map(({ instanceId }) => instanceId));
    let known = idsOf(this.getAll());
    return this.store.subscribeWidgets((widgets) => {
      const ids = idsOf(widgets);
      if (ids === known) return;
      known = ids;
      listener(widgets);
    });
  }

  onCatalogChanged(listener: (types: readonly WidgetTypeRecord[]) => void): Remover {
    return this.store.subscribeTypes(listener);
  }

  getLastOpened(widgets: readonly WidgetInstance[]): WidgetInstance | undefined {
    return widgets.reduce<WidgetInstance | undefined>(
      (last, widget) => (last && (last.lastLoad ?? 0) >= (widget.lastLoad ?? 0) ? last : widget),
      undefined,
    );
  }

  /** To be called when the widget's page has reported that it has loaded. */
  setLoaded(instanceId: string): void {
    this.#update(instanceId, (widget) => {
      widget.isLoaded = true;
      widget.readiness = 'ready';
      if (widget.hideSplashMode === 'on-load') widget.showSplash = false;
    });
    void this.messaging.sendToWidget(instanceId, MetadataMessage.AppLoaded);
    const waiters = this.#waiters.get(instanceId) ?? [];
    this.#waiters.delete(instanceId);
    for (const wake of waiters) wake();
    this.#events.emit('ready', { instanceId });
    this.#notifyWidgetConnected(instanceId).catch((error) => console.error(error));
    this.afterSetLoaded(instanceId);
  }

  onReady(listener: (ready: { instanceId: string }) => void): Remover {
    return this.#events.on('ready', listener);
  }

  onError(listener: (failure: WidgetError) => void): Remover {
    return this.#events.on('error', listener);
  }

  notifyError(instanceId: string, error: unknown): void {
    this.#update(instanceId, (widget) => {
      widget.error = error;
      widget.showSplash = true;
    });
    this.#events.emit('error', { instanceId, error });
    this.afterNotifyError(instanceId, error);
  }

  async waitForReady(instanceId: string, { timeout = READY_TIMEOUT } = {}): Promise<void> {
    const widget = this.getInstance(instanceId);
    if (!widget) throw new Error(`Widget with instanceId ${instanceId} not found`);
    if (widget.isConnected || widget.isLoaded) return;
    const waiters = this.#waiters.get(instanceId) ?? new Set();
    this.#waiters.set(instanceId, waiters);
    await new Promise<void>((resolve, reject) => {
      const ready = () => {
        clearTimeout(timer);
        resolve();
      };
      const timer = setTimeout(() => {
        waiters.delete(ready);
        if (waiters.size === 0 && this.#waiters.get(instanceId) === waiters) this.#waiters.delete(instanceId);
        reject(new Error(`Widget ${instanceId} did not become ready within ${timeout}ms`));
      }, timeout);
      waiters.add(ready);
    });
  }

  /** To be called when the widget's page is visible. */
  onWindowLoaded(instanceId: string): void {
    this.#update(instanceId, (widget) => {
      widget.isLoaded = true;
      if (widget.showWindowMode === 'on-load') widget.showWindow = true;
      if (widget.hideSplashMode === 'on-load') widget.showSplash = false;
    });
  }

  onWindowReload(instanceId: string): void {
    this.#update(instanceId, (widget) => {
      widget.error = undefined;
      widget.isLoaded = false;
      widget.showSplash = true;
      widget.lastLoad = Date.now();
    });
  }

  destroy(): void {
    for (const remove of this.#removers.splice(0)) remove();
    this.#waiters.clear();
    this.#events.removeAllListeners();
    this.store.destroy();
  }

  protected afterSetLoaded(_instanceId: string): void {}

  protected afterNotifyError(_instanceId: string, _error: unknown): void {}

  #update(instanceId: string, recipe: (widget: WidgetInstance) => void): void {
    try {
      this.store.updateWidget(instanceId, recipe);
    } catch (error) {
      console.warn(`Error updating the record of ${instanceId}:`, error);
    }
  }
}
