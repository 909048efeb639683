/*
 * Connects the hub's core, which keeps the widgets' records, with their windows on the desktop.
 * Calls go from the core to the window manager, and events come back through listeners, which
 * update the records and call the application's callbacks. createHubWindow initializes the core,
 * opens the presenter's channel and binds it to the new window's page; from then on, a change of
 * display moves the hub window and the widgets. destroy() ends everything once, and by default
 * quitting the application waits for it.
 */
import type { Remover } from '#common';
import {
  type AlwaysOnTopOptions,
  type DockOptions,
  type MessageHandler,
  type PresenterHub,
  resolveCatalogUrls,
  type WidgetInstance,
  type WidgetTypeRecord,
  type WindowOperations,
  type WindowsModule,
} from '#hub';
import { FileHubBackend } from '#hub/persistence';
import {
  type Display,
  type Preventable,
  type ShellWindow,
  shell,
  type View,
  type WindowOptions,
} from '#platform/shell';
import { inlineCatalogIcons } from './catalog-icons.ts';
import { DeskhostHubCore, type DeskhostHubCoreOptions } from './deskhost-hub-core.ts';
import type { DeskhostWidgets } from './deskhost-widgets.ts';
import type { WidgetWindowListeners, WidgetWindows, WidgetWindowsOptions } from './widget-windows.ts';
import type { PositionerTarget, WindowPlacement } from './window-placement.ts';

export interface WidgetHubMainOptions
  extends Omit<DeskhostHubCoreOptions, 'viewport' | 'windowOps' | 'windowLifecycle'> {
  placement: WindowPlacement;
  /** The base of relative addresses in the catalog. */
  rendererBaseUrl?: string;
  /**
   * The widget windows get 0 if this isn't set.
   */
  minimumSplashDurationMs?: number;
  /** False: the hub isn't destroyed when the application quits, so its creator has to do it. */
  autoDestroyOnQuit?: boolean;
  /** Without it, widgets are only records and have no windows. */
  createWidgetWindows?: (options: WidgetWindowsOptions) => WidgetWindows;
}

/** Callbacks with which the application controls the hub's windows. Registering one again replaces it. */
interface Policies {
  /**
   * If the callback is missing or returns undefined, the window is created with an empty
   * configuration.
   */
  createWidgetConfig?: (instance: WidgetInstance) => WindowOptions | undefined;
  widgetCreated?: (instance: WidgetInstance, window: ShellWindow, widgetView: View) => void;
  widgetClosed?: (instance: WidgetInstance) => void;
  displayChanged?: (hubWindow: ShellWindow, display: Display) => void;
  /**
   * Without this callback, the hub window gets the display's whole work area.
   */
  calculateHubPosition?: (hubWindow: ShellWindow, display: Display) => PositionerTarget;
}

/** The widget hub of the menu window, which is also the hub's window and its presenter. */
export class WidgetHubMain {
  readonly core: DeskhostHubCore;
  /** The window whose page is the hub's presenter, until it closes. */
  hubWindow: ShellWindow | undefined;
  /**
   * Read anew at each event, so a callback can be registered or replaced at any time after
   * construction.
   */
  readonly #policies: Policies = {};
  readonly #widgetWindows: WidgetWindows | undefined;
  readonly #placement: WindowPlacement;
  readonly #positioner;
  #stopFollowingDisplays: Remover | undefined;
  #stopWaitingForQuit: Remover | undefined;
  /**
   * Set by the first call of destroy() and shared by later ones.
   */
  #destruction: Promise<void> | undefined;

  constructor(options: WidgetHubMainOptions) {
    const { placement, createWidgetWindows, rendererBaseUrl, autoDestroyOnQuit, ...coreOptions } = options;
    const { application } = shell();
    this.#placement = placement;
    this.#positioner = placement.createPositioner();
    // Stays undefined if no factory is given. getWidgetWindow then returns undefined, and the
    // window operations do nothing.
    this.#widgetWindows = createWidgetWindows?.({
      minimumSplashDurationMs: options.minimumSplashDurationMs ?? 0,
      debug: options.debug ?? false,
      // The callback is looked up when a widget is created, because the application can register
      // it only after this constructor has returned.
      createWidgetConfig: (instance) => this.#policies.createWidgetConfig?.(instance) ?? {},
      listeners: this.#listeners(),
      placement,
    });
    // The core comes after the windows because it takes them as its operations and lifecycle. The
    // listeners above use the core, so they must not be called before this assignment.
    this.core = new DeskhostHubCore({
      ...coreOptions,
      widgetTypes: prepareCatalog(options.widgetTypes ?? [], rendererBaseUrl),
      persistence: options.persistence ?? new FileHubBackend({ directory: () => application.folder('user-data') }),
      windowOps: this.#widgetWindows,
      windowLifecycle: this.#widgetWindows,
    });
    // Only an explicit false turns this off; a missing option means that the hub ends with the
    // application.
    if (autoDestroyOnQuit !== false) {
      this.#stopWaitingForQuit = application.on('before-quit', (event) => this.#endBeforeQuit(event));
    }
  }

  get widgets(): DeskhostWidgets {
    return this.core.widgets;
  }

  get windows(): WindowsModule {
    return this.core.windows;
  }

  get presenter(): PresenterHub {
    return this.core.presenter;
  }

  /** Starts the hub, and returns its window, whose page is the hub's presenter. Must be called only once. */
  async createHubWindow(options: WindowOptions): Promise<ShellWindow> {
    // The core must be ready before the channel is opened, and the channel's id must be known
    // before the window is created, because the page receives it as an argument.
    await this.core.initialize();
    const { channelId } = await this.presenter.open();
    const { displays, windows } = shell();
    const { width, height } = displays.primary().workArea;
    // Only the size is passed on, without the origin of the display's work area.
    this.core.setViewport({ width, height });
    // The caller's own arguments are kept and come first.
    const args = [...(options.page?.args ?? []), '--widget-hub=true', `--presenter-channel=${channelId}`];
    const window = windows.create({ ...options, page: { ...options.page, args } });
    // Nothing is awaited between creating the window and binding its page, so the binding exists
    // before a message from the page can be handled.
    this.core.bindPresenterPeer(channelId, window.page);

    this.hubWindow = window;
    this.#stopFollowingDisplays = this.#placement.followDisplays(window, () => this.#followDisplay());
    window.once('closed', () => {
      this.#stopFollowingDisplays?.();
      // The field is public and may hold another window by now, which must not be cleared.
      if (this.hubWindow === window) this.hubWindow = undefined;
    });
    return window;
  }

  onCreateWidgetConfig(callback: Policies['createWidgetConfig']): void {
    this.#policies.createWidgetConfig = callback;
  }

  onWidgetCreated(callback: Policies['widgetCreated']): void {
    this.#policies.widgetCreated = callback;
  }

  onWidgetClosed(callback: Policies['widgetClosed']): void {
    this.#policies.widgetClosed = callback;
  }

  /** Sets the callback for all messages from widgets. */
  onMessage(callback: MessageHandler): void {
    this.core.messaging.onMessage(callback);
  }

  onDisplayChanged(callback: Policies['displayChanged']): void {
    this.#policies.displayChanged = callback;
  }

  onCalculateHubPosition(callback: Policies['calculateHubPosition']): void {
    this.#policies.calculateHubPosition = callback;
  }

  /** This method and the following ones change only the window, not the widget's record. */
  moveWidgetToTop(instanceId: string): void {
    this.#onWindow('moveWidgetToTop', instanceId);
  }

  setAlwaysOnTop(instanceId: string, options: AlwaysOnTopOptions): void {
    this.#onWindow('setWidgetAlwaysOnTop', instanceId, options);
  }

  minimizeWidget(instanceId: string): void {
    this.#onWindow('minimizeWidget', instanceId);
  }

  maximizeWidget(instanceId: string): void {
    this.#onWindow('maximizeWidget', instanceId);
  }

  restoreWidget(instanceId: string): void {
    this.#onWindow('restoreWidget', instanceId);
  }

  hideWidget(instanceId: string): void {
    this.#onWindow('hideWidget', instanceId);
  }

  showWidget(instanceId: string): void {
    this.#onWindow('showWidget', instanceId);
  }

  dockWidget(instanceId: string, options: DockOptions): void {
    this.#onWindow('dockWidget', instanceId, options);
  }

  undockWidget(instanceId: string): void {
    this.#onWindow('undockWidget', instanceId);
  }

  setWidgetError(instanceId: string, error: unknown): void {
    this.#onWindow('setWidgetError', instanceId, error);
  }

  getHubWindow(): ShellWindow | undefined {
    return this.hubWindow;
  }

  /**
   * A destroyed window counts as none, so callers don't have to check for that themselves.
   */
  getWidgetWindow(instanceId: string): ShellWindow | undefined {
    const window = this.#widgetWindows?.getWidgetWindow(instanceId);
    return window?.destroyed ? undefined : window;
  }

  /** Returns the widgets with their windows, in the order in which they were opened. */
  getWidgetWindows({ visibleOnly = false } = {}): { widget: WidgetInstance; window: ShellWindow }[] {
    return this.widgets.getAll().flatMap((widget) => {
      const window = this.getWidgetWindow(widget.instanceId);
      // Widgets without a window are left out in any case. With visibleOnly, minimized windows are
      // left out too, even if they report that they are visible.
      const shown = window && (!visibleOnly || (window.isVisible() && !window.isMinimized()));
      return shown ? [{ widget, window }] : [];
    });
  }

  destroy(): Promise<void> {
    // Repeated calls get the same promise, so a second caller waits for the destruction under way
    // instead of starting another.
    this.#destruction ??= this.#destroy();
    return this.#destruction;
  }

  async #destroy(): Promise<void> {
    // The quit listener has to go first. Otherwise the quit() at the end of #endBeforeQuit would
    // be prevented again, and the application would never end.
    this.#stopWaitingForQuit?.();
    this.#stopFollowingDisplays?.();
    this.#positioner.stop();
    // The core ends before the windows do, so its window operations are still there while it shuts
    // down.
    await this.core.destroy();
    await this.#widgetWindows?.destroy();
  }

  #endBeforeQuit(event: Preventable): void {
    // Quitting has to be prevented at once, during the event, because the destruction takes
    // longer. The application is asked to quit again afterwards, even if the destruction failed,
    // so an error can't keep it open.
    event.prevent();
    this.destroy()
      .catch((error) => console.error('widget-hub-deskhost: error ending the hub', error))
      .finally(() => shell().application.quit());
  }

  #listeners(): WidgetWindowListeners {
    return {
      onCreated: (...created) => this.#policies.widgetCreated?.(...created),
      onClosed: (instanceId, instance) => {
        // A window can close by itself or because its widget was removed. The record is removed
        // here only if the hub still tracks it. That removal isn't awaited, so the application's
        // callback can run before it is complete.
        if (this.widgets.isTracked(instanceId)) {
          this.widgets
            .remove(instanceId)
            .catch((error) => console.error(`widget-hub-deskhost: error removing "${instanceId}"`, error));
        }
        if (instance) this.#policies.widgetClosed?.(instance);
      },
      onWindowLoaded: (instanceId) => this.widgets.onWindowLoaded(instanceId),
      onWindowReload: (instanceId) => this.widgets.onWindowReload(instanceId),
      onWidgetViewCreated: (instanceId, page) => this.core.bindWidgetPeer(instanceId, page),
      onWidgetPatch: (instanceId, patch) => this.widgets.applyWindowPatch(instanceId, patch),
    };
  }

  /**
   * The type parameter ties the arguments to the operation's name for callers. Inside, the method
   * is looked up by that name, and a missing window manager or operation is passed over silently.
   */
  #onWindow<Name extends keyof WindowOperations>(
    operation: Name,
    instanceId: string,
    ...args: WindowOperations[Name]
  ): void {
    const windows = this.#widgetWindows as
      | Record<string, ((instanceId: string, ...args: unknown[]) => unknown) | undefined>
      | undefined;
    windows?.[operation]?.(instanceId, ...args);
  }

  /** Moves the hub window and the widgets to the hub's current display. */
  #followDisplay(): void {
    const window = this.hubWindow;
    // The hub window may already be closed when a change of display is reported.
    if (!window || window.destroyed) return;
    const display = this.#placement.targeting.getCurrentDisplay();
    // The application hears of the change before the position is calculated, so its callback can
    // still adjust what the calculation uses.
    this.#policies.displayChanged?.(window, display);
    const { workArea } = display;
    // By default, the target takes all four values of the work area: one at x 1920, y 0 with 1280
    // × 1000 pixels moves the window there and gives it that size. The target may name a different
    // window, and the callbacks may have closed it, hence the check below.
    const target = this.#policies.calculateHubPosition?.(window, display) ?? { window, ...workArea };
    // The window isn't focused by the move, unless its owner has chosen that.
    if (!target.window.destroyed) this.#positioner.updateTargets([{ skipFocus: true, ...target }]);
    // The widgets follow even if the hub's own target was skipped.
    this.#widgetWindows?.repositionByWorkArea(workArea);
  }
}

/**
 * Addresses are resolved before the icons are inlined, so the inlining works with the resolved
 * ones. Without a base, they stay as given.
 */
function prepareCatalog(types: readonly WidgetTypeRecord[], baseUrl: string | undefined): WidgetTypeRecord[] {
  return inlineCatalogIcons(baseUrl === undefined ? types : resolveCatalogUrls(types, baseUrl));
}
