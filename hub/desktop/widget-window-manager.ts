/*
 * Opens widget windows in the desktop shell, carries out operations on them by instance id, and
 * turns window events into reports for the listeners. A new window gets a view manager, an entry
 * in a shared map and its event handlers before its pages start to load. Operations such as moving
 * or resizing look up that entry and log a warning if there is no live window. Moves and size
 * changes are reported after a short delay, and docking is left to a helper that reads the same
 * map. When a window closes or is destroyed through the manager, its views and its entry go too.
 */
import { receive, WidgetIpcChannel } from '#bridge';
import { clamp, Debouncer, type Rect, type Remover } from '#common';
import type { AlwaysOnTopOptions, DockOptions, MoveOptions, ResizeOptions, WidgetInstance } from '#hub';
import { type ShellWindow, shell, type View } from '#platform/shell';
import { DockManager } from './dock-manager.ts';
import { computeRepositionTargets } from './placement.ts';
import { WidgetViewManager } from './widget-view-manager.ts';
import { alwaysOnTopTraits } from './widget-window-level.ts';
import { isOverlay, widgetWindowOptions } from './widget-window-options.ts';
import type { WidgetWindows, WidgetWindowsOptions } from './widget-windows.ts';

interface WidgetWindowManagerOptions extends WidgetWindowsOptions {
  /** The address of the page that is shown while a widget loads, and when it fails. */
  splashUrl: string;
  /** Opens an address that a widget requests. The application decides which ones are allowed. */
  openExternalUrl(url: string): void;
}

interface OpenWidget {
  readonly window: ShellWindow;
  /** The record from the creation of the window. It is changed when the window docks. */
  readonly widget: WidgetInstance;
  readonly views: WidgetViewManager;
}

/** How long after a change the record is updated, because a dragged window reports changes all the time. */
const PATCH_DELAY = 100;

/** Manages a window for each widget: runs the hub's operations on it, and reports what the user does with it. */
export class WidgetWindowManager implements WidgetWindows {
  readonly #options: WidgetWindowManagerOptions;
  /**
   * Keyed by instance id. An entry can briefly outlive its window, which is why `#find` also
   * checks `destroyed`.
   */
  readonly #open = new Map<string, OpenWidget>();
  readonly #positioner;
  readonly #removers: readonly Remover[];
  /**
   * Field initialisers run before the constructor's body, when `#options` is still unset. The
   * callbacks therefore read it when they are called, not here.
   */
  readonly #docking = new DockManager({
    find: (instanceId) => this.#find(instanceId),
    workArea: () => this.#options.placement.targeting.getCurrentDisplay().workArea,
    sendWidgetUpdate: (...update) => this.#options.listeners.onWidgetPatch(...update),
  });

  constructor(options: WidgetWindowManagerOptions) {
    this.#options = options;
    this.#positioner = options.placement.createPositioner();
    this.#removers = [
      receive(WidgetIpcChannel.RESTART_WIDGET, ({ view }) => {
        // The message is matched to a widget by the page that sent it, so a page that no open
        // widget owns has no effect.
        const sender = this.#ofPage(view);
        if (!sender) return;
        options.listeners.onWindowReload(sender.widget.instanceId);
        sender.views.restartWidget().catch((error) => console.error('A widget could not start anew:', error));
      }),
      // A window without a frame can't be closed in any other way if its widget hasn't loaded.
      receive(WidgetIpcChannel.WIDGET_MESSAGE, ({ view }, { channel, message }) => {
        if (channel === 'splash' && message === 'close') this.#ofPage(view)?.window.close();
      }),
    ];
  }

  /** Creates a window. Resolves when there is something to see in it; rejects if it was closed before. */
  async createWindow(widget: WidgetInstance): Promise<void> {
    const { instanceId } = widget;
    const { createWidgetConfig, placement, listeners, splashUrl, minimumSplashDurationMs, debug } = this.#options;
    const config = createWidgetConfig(widget);
    const window = shell().windows.create(widgetWindowOptions(widget, config, placement.targeting.getCurrentDisplay()));
    const views = new WidgetViewManager({
      window,
      // With the name in the teacher's language.
      widget: { ...widget, name: window.traits().title },
      page: config.page,
      splashUrl,
      minimumSplashDurationMs,
      debug,
      onWidgetViewCreated: (page) => listeners.onWidgetViewCreated(instanceId, page),
      onWidgetReady: () => listeners.onWindowLoaded(instanceId),
    });
    const opened = { window, widget, views };
    // Must precede `#showFirst`, because docking finds the window through this map.
    this.#open.set(instanceId, opened);
    // Before anything loads, because the user may close the window as soon as she sees it.
    this.#listen(opened);
    try {
      // Loading has started but isn't awaited yet, so `onCreated` gets the window and its view
      // before the splash is ready.
      const { widgetView, shown } = views.initialize();
      this.#showFirst(opened);
      listeners.onCreated(widget, window, widgetView);
      await shown;
    } catch (error) {
      window.destroy();
      throw error;
    }
    // `shown` also resolves when the splash fails to load, even because its window was closed, so
    // that case has to be detected here.
    if (window.destroyed) throw new Error(`The window of ${instanceId} was closed before its widget was there`);
  }

  destroyWindow(instanceId: string): void {
    const opened = this.#open.get(instanceId);
    if (!opened) return;
    // The views are destroyed and the entry is removed while the window still exists. An unknown
    // id has already returned, so a second call for the same id does nothing.
    this.#forget(opened);
    opened.window.destroy();
  }

  destroy(): void {
    for (const remove of this.#removers) remove();
    this.#positioner.stop();
    // Iterates over a copy of the ids, because `destroyWindow` deletes entries from the map.
    for (const instanceId of [...this.#open.keys()]) this.destroyWindow(instanceId);
  }

  getWidgetWindow(instanceId: string): ShellWindow | undefined {
    return this.#open.get(instanceId)?.window;
  }

  repositionByWorkArea(workArea: Rect): void {
    // Overlays are left out because they cover a whole display and have no place of their own in
    // the work area.
    const windows = new Map(
      [...this.#open].flatMap(([instanceId, { window, widget }]) =>
        window.destroyed || isOverlay(widget) ? [] : [[instanceId, { window, widget }]],
      ),
    );
    const placed = [...windows].map(([instanceId, { window, widget }]) => {
      const { type, lastLoad, defaultSize } = widget;
      return { instanceId, type, lastLoad, defaultSize, bounds: window.bounds() };
    });
    if (placed.length === 0) return;
    // Focus is skipped for all but the last index: with three windows, targets 0 and 1 skip it and
    // target 2 doesn't.
    const targets = computeRepositionTargets(placed, workArea).map(({ instanceId, x, y }, index) => ({
      window: windows.get(instanceId)!.window,
      x,
      y,
      skipFocus: index < placed.length - 1,
    }));
    this.#positioner.updateTargets(targets);
  }

  moveWidget(instanceId: string, { x, y, boundaryMargin = 0, animate = false }: MoveOptions): void {
    this.#onWindow(instanceId, (window) => {
      const bounds = window.bounds();
      // A coordinate that isn't given keeps its present value, but is still brought within the
      // work area and its margin.
      const place = keepWithin({ ...bounds, x: x ?? bounds.x, y: y ?? bounds.y }, workAreaOf(window), boundaryMargin);
      window.setBounds({ x: place.x, y: place.y }, { animate });
    });
  }

  resizeWidget(instanceId: string, { animate = false, ...wanted }: ResizeOptions): void {
    this.#onWindow(instanceId, (window) => {
      const bounds = window.bounds();
      const workArea = workAreaOf(window);
      // The size is limited before the position, so that the window fits. A width of 2500 in a
      // work area of 1920 becomes 1920, which leaves the area's left edge as the one possible x.
      const width = Math.min(wanted.width ?? bounds.width, workArea.width);
      const height = Math.min(wanted.height ?? bounds.height, workArea.height);
      const place = { x: wanted.x ?? bounds.x, y: wanted.y ?? bounds.y, width, height };
      window.setBounds(keepWithin(place, workArea), { animate });
    });
  }

  minimizeWidget(instanceId: string): void {
    this.#onWindow(instanceId, (window) => window.minimize());
  }

  maximizeWidget(instanceId: string): void {
    this.#onWindow(instanceId, (window) => window.maximize());
  }

  restoreWidget(instanceId: string): void {
    this.#onWindow(instanceId, (window) => {
      // One state is undone per call, minimized before hidden before maximized. A window that is
      // still maximized after being restored needs a second call.
      if (window.isMinimized()) window.restore();
      else if (!window.isVisible()) window.show();
      else if (window.isMaximized()) window.unmaximize();
    });
  }

  focusWidget(instanceId: string): void {
    this.moveWidgetToTop(instanceId);
  }

  moveWidgetToTop(instanceId: string): void {
    this.#onWindow(instanceId, (window) => {
      // Two separate checks, unlike in `restoreWidget`, because the window has to be both restored
      // and visible before it is raised and focused.
      if (window.isMinimized()) window.restore();
      if (!window.isVisible()) window.show();
      window.moveTop();
      window.focus();
    });
  }

  hideWidget(instanceId: string): void {
    this.#onWindow(instanceId, (window) => window.hide());
  }

  showWidget(instanceId: string): void {
    this.#onWindow(instanceId, (window) => window.show());
  }

  setWidgetAlwaysOnTop(instanceId: string, options: AlwaysOnTopOptions): void {
    this.#onWindow(instanceId, (window, { widget }) => {
      const { application, platform } = shell();
      // The level comes from the options and the widget's record together. With `alwaysOnTopLevel`
      // "high" and no level in the options, macOS gets "floating" at 85 and other platforms
      // "screen-saver" at 300.
      window.change(alwaysOnTopTraits(widget, options, platform));
      if (platform === 'darwin') application.showDock();
    });
  }

  setWidgetOpacity(instanceId: string, opacity: number): void {
    // Values out of range are limited, not refused: 1.4 becomes 1.
    this.#onWindow(instanceId, (window) => window.change({ opacity: clamp(opacity, 0, 1) }));
  }

  setWidgetTitle(instanceId: string, title: string): void {
    this.#onWindow(instanceId, (window) => window.change({ title }));
  }

  setWidgetIcon(instanceId: string, icon: string): void {
    this.#onWindow(instanceId, (window) => window.change({ icon }));
  }

  setWidgetFullscreen(instanceId: string, on: boolean): void {
    this.#onWindow(instanceId, (window) => window.setFullScreen(on));
  }

  dockWidget(instanceId: string, options: DockOptions): void {
    this.#docking.dockWidget(instanceId, options);
  }

  undockWidget(instanceId: string): void {
    // Position and size fall back separately: first to the state in `preState`, then to the
    // default, then to zeros. The empty object keeps an unknown id from failing here.
    const { preState, defaultPosition, defaultSize } = this.#open.get(instanceId)?.widget ?? {};
    const { x = 0, y = 0 } = preState?.position ?? defaultPosition ?? {};
    const { width = 0, height = 0 } = preState?.size ?? defaultSize ?? {};
    this.#docking.undockWidget(instanceId, { x, y, width, height });
  }

  showSplash(instanceId: string, show: boolean): void {
    const views = this.#open.get(instanceId)?.views;
    // The widget may appear later than this call: with a minimum of 500 ms and a splash that has
    // been up for 200, it follows after 300.
    if (!show) views?.showWidget();
    else views?.showSplash().catch((error) => console.error("A widget's splash could not be shown:", error));
  }

  setWidgetError(instanceId: string, error: unknown): void {
    this.#open.get(instanceId)?.views.handleWidgetError(error);
  }

  openExternalUrl(url: string): void {
    if (url) this.#options.openExternalUrl(url);
  }

  #listen(opened: OpenWidget): void {
    const { window, widget } = opened;
    const { instanceId } = widget;
    const { listeners } = this.#options;
    // One debouncer for each kind of event, so that a move can't displace a size report that is
    // still waiting.
    const [moves, sizes] = [new Debouncer(PATCH_DELAY), new Debouncer(PATCH_DELAY)];
    window.on('move', () => moves.processEvent(() => this.#reportMove(opened)));
    window.on('resize', () => sizes.processEvent(() => this.#reportSize(opened)));
    window.on('enter-full-screen', () => listeners.onWidgetPatch(instanceId, { isFullscreen: true }));
    window.on('leave-full-screen', () => listeners.onWidgetPatch(instanceId, { isFullscreen: false }));
    window.once('closed', () => {
      // Waiting reports are dropped first, since their window is gone. The entry is removed before
      // `onClosed`, so a listener that asks for this window by its id no longer gets it.
      moves.cancel();
      sizes.cancel();
      this.#forget(opened);
      listeners.onClosed(instanceId, widget);
    });
  }

  #showFirst({ window, widget }: OpenWidget): void {
    const { lockAspectRatio, defaultSize, dockedSide, dockSettings, visibleOnAllWorkspaces } = widget;
    // These traits are set before the window is shown here, whereas maximizing and docking come
    // after it.
    if (visibleOnAllWorkspaces) window.change({ visibleOnAllWorkspaces: true });
    if (lockAspectRatio && defaultSize) window.change({ aspectRatio: defaultSize.width / defaultSize.height });
    // The application's options may have prevented that the window is shown when it is created.
    if (widget.showWindowMode === 'immediately') window.show();
    if (isOverlay(widget)) return;
    // Maximizing takes precedence over docking. When docking, the settings remembered for that
    // side are spread last and can override the options before them.
    if (widget.isMaximized) window.maximize();
    else if (dockedSide) this.dockWidget(widget.instanceId, { side: dockedSide, ...dockSettings?.[dockedSide] });
  }

  #reportMove(opened: OpenWidget): void {
    const { window, widget } = opened;
    if (window.destroyed || fillsDisplay(window)) return;
    // If the dock manager handles the move, no plain position is reported for it.
    if (this.#docking.handleDockDetection(widget.instanceId, opened, workAreaOf(window))) return;
    const { x, y } = window.bounds();
    this.#options.listeners.onWidgetPatch(widget.instanceId, { position: { x, y } });
  }

  #reportSize({ window, widget }: OpenWidget): void {
    if (window.destroyed || fillsDisplay(window)) return;
    // The position is reported along with the size, because dragging the left or top edge changes
    // both.
    const { x, y, width, height } = window.bounds();
    this.#options.listeners.onWidgetPatch(widget.instanceId, { size: { width, height }, position: { x, y } });
  }

  #forget(opened: OpenWidget): void {
    const { instanceId } = opened.widget;
    opened.views.destroy();
    // The comparison protects a newer window with the same id: a late "closed" event of the old
    // one must not remove its entry.
    if (this.#open.get(instanceId) === opened) this.#open.delete(instanceId);
  }

  #ofPage(page: View): OpenWidget | undefined {
    return [...this.#open.values()].find(({ views }) => views.owns(page));
  }

  #find(instanceId: string): OpenWidget | undefined {
    // Treats a destroyed window like an unknown id, so callers needn't check for it themselves.
    const opened = this.#open.get(instanceId);
    return opened?.window.destroyed ? undefined : opened;
  }

  #onWindow(instanceId: string, act: (window: ShellWindow, opened: OpenWidget) => void): void {
    const opened = this.#find(instanceId);
    if (opened) act(opened.window, opened);
    else console.warn(`widget-hub-deskhost: no live window for "${instanceId}"`);
  }
}

/** Whether a window fills its display. Its size must not be remembered for its type then. */
function fillsDisplay(window: ShellWindow): boolean {
  return window.isMaximized() || window.isFullScreen();
}

function workAreaOf(window: ShellWindow): Rect {
  // Uses the display that matches the window's own bounds, which may differ from the current
  // display that the dock manager is given.
  return shell().displays.matching(window.bounds()).workArea;
}

/** Moves a window into an area. If it is larger than that, its top left corner is visible. */
function keepWithin(window: Rect, area: Rect, margin = 0): Rect {
  // In an area from x = 0 with width 1000, a window 300 wide with a margin of 10 may have x from
  // 10 to 690, so 900 becomes 690.
  return {
    ...window,
    x: clamp(window.x, area.x + margin, area.x + area.width - window.width - margin),
    y: clamp(window.y, area.y + margin, area.y + area.height - window.height - margin),
  };
}
