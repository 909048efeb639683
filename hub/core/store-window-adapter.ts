/*
 * Carries out window operations purely as changes of widget records. Simple operations merge a few
 * fields into the record, while moving and resizing also update the widget's type. Docking saves
 * the free position, size and limits in `preState`, and undocking puts them back. The boolean
 * result tells whether the record permits the operation; an unknown id throws wherever the record
 * has to be read through `#widget`. Subclasses reach the records through the protected `store`.
 */
import { clamp, type Point, type Size } from '#common';
import type { Insets, WidgetInstance } from '../stores/widget-records.ts';
import type { WidgetStore } from '../stores/widget-store.ts';
import { calculateDockBounds, type DockSide } from '../util/docking.ts';
import type { AlwaysOnTopOptions, DockOptions, MoveOptions, ResizeOptions, WindowAdapter } from './window-adapter.ts';

/**
 * Applies window operations to the records in the widget store, and remembers a window's position and size for its
 * type.
 */
export class StoreWindowAdapter implements WindowAdapter {
  readonly #hub: { readonly widgets: { readonly store: WidgetStore } };

  constructor(hub: { readonly widgets: { readonly store: WidgetStore } }) {
    this.#hub = hub;
  }

  moveWidgetToTop(id: string): boolean {
    this.store.raiseWidget(id);
    return true;
  }

  focusWidget(id: string): boolean {
    // Called through `this`, so a subclass's version of raising applies to focusing too.
    return this.moveWidgetToTop(id);
  }

  moveWidget(id: string, { x, y, animate = false }: MoveOptions): boolean {
    const { position } = this.#widget(id);
    const moves = x !== undefined || y !== undefined;
    // One coordinate is enough; the other comes from the record, or is 0. With only x = 40, a
    // widget at (10, 20) moves to (40, 20). With neither, only `animate` is written.
    return this.#place(id, animate, moves && { position: { x: x ?? position?.x ?? 0, y: y ?? position?.y ?? 0 } });
  }

  resizeWidget(id: string, { width, height, x, y, animate = false }: ResizeOptions): boolean {
    const { size } = this.#widget(id);
    const resizes = width !== undefined || height !== undefined;
    // Unlike in `moveWidget`, the position changes only if both coordinates are given. One missing
    // dimension, however, is taken from the record.
    const moves = x !== undefined && y !== undefined;
    return this.#place(id, animate, {
      ...(resizes && { size: { width: width ?? size?.width ?? 0, height: height ?? size?.height ?? 0 } }),
      ...(moves && { position: { x, y } }),
    });
  }

  minimizeWidget(id: string): boolean {
    // Minimized and maximized exclude each other, so setting one clears the other.
    return this.#allowed(id, 'allowMinimize') && this.#modify(id, { isMinimized: true, isMaximized: false });
  }

  maximizeWidget(id: string): boolean {
    return this.#allowed(id, 'allowMaximize') && this.#modify(id, { isMaximized: true, isMinimized: false });
  }

  restoreWidget(id: string): boolean {
    return this.#modify(id, { isMinimized: false, isMaximized: false });
  }

  setWidgetAlwaysOnTop(id: string, { alwaysOnTop }: AlwaysOnTopOptions): boolean {
    this.#modify(id, { alwaysOnTop });
    // Raises the widget even when `alwaysOnTop` is being turned off.
    return this.moveWidgetToTop(id);
  }

  hideWidget(id: string): boolean {
    // Hides the splash screen as well; `showWidget` doesn't bring it back.
    return this.#modify(id, { showWindow: false, showSplash: false });
  }

  showWidget(id: string): boolean {
    return this.#modify(id, { showWindow: true });
  }

  setWidgetOpacity(id: string, opacity: number): boolean {
    return this.#modify(id, { opacity: clamp(opacity, 0, 1) });
  }

  setWidgetTitle(id: string, title: string): boolean {
    return this.#modify(id, { name: title });
  }

  /** Sets the icon of the widget's type, so later instances and the catalog show it too. */
  setWidgetIcon(id: string, icon: string): boolean {
    const widget = this.store.getWidget(id);
    if (widget) this.store.updateType(widget.type, { icon });
    return this.#modify(id, { icon });
  }

  /** Returns whether the window may be in full screen. The record itself has no such state. */
  setWidgetFullscreen(id: string, _on: boolean): boolean {
    return this.store.getWidget(id)?.allowFullscreen === true;
  }

  dockWidget(id: string, { side, width, height, snapDistance }: DockOptions): boolean {
    if (!this.#allowed(id, 'allowDock')) return false;
    const screen = pageViewport();
    this.store.updateWidget(id, (widget) => {
      const { position, size, minSize, maxSize, dockSettings } = widget;
      widget.dockedSide = side;
      // Kept if already set, so a widget docked left and then right still returns to its original
      // free position.
      widget.preState ??= {
        position: { x: position?.x ?? 0, y: position?.y ?? 0 },
        size: { width: size?.width ?? 0, height: size?.height ?? 0 },
        minSize,
        maxSize,
      };
      // Outside a page there is no area to calculate with, so only the side and the saved state
      // are recorded.
      if (!screen) return;
      const settings = dockSettings?.[side];
      const area = inside(screen, settings?.bounds);
      // A snap distance from the call takes precedence over the one in the widget's settings for
      // this side.
      place(widget, area, side, { width, height }, snapDistance ?? settings?.snapDistance);
      // The widget's own limits could conflict with the docked size. They are in `preState` and
      // return on undocking.
      widget.minSize = { width: 0, height: 0 };
      widget.maxSize = area;
    });
    return true;
  }

  undockWidget(id: string): boolean {
    if (!this.#allowed(id, 'allowDock')) return false;
    const screen = pageViewport();
    this.store.updateWidget(id, (widget) => {
      const { preState, defaultSize, bounds } = widget;
      widget.dockedSide = undefined;
      if (preState) {
        widget.position = preState.position;
        widget.size = preState.size;
        if (preState.minSize) widget.minSize = preState.minSize;
        if (preState.maxSize) widget.maxSize = preState.maxSize;
        // Must be cleared, or the next docking would keep this old state instead of saving the
        // current one.
        widget.preState = undefined;
      } else if (screen) {
        // Without a saved state, the widget is centred at its default size.
        place(widget, inside(screen, bounds), 'center', defaultSize);
      }
    });
    return true;
  }

  showSplash(id: string, show: boolean): boolean {
    return this.#modify(id, { showSplash: show });
  }

  setWidgetError(id: string, error: unknown): boolean {
    return this.#modify(id, { showSplash: true, error });
  }

  openExternalUrl(url: string): void {
    // `open` exists only in a page, hence the optional call. With `noopener`, the new page gets no
    // reference to the hub's window.
    const { open } = globalThis as { open?: (url: string, target: string, features: string) => unknown };
    if (url) open?.(url, '_blank', 'noopener,noreferrer');
  }

  protected get store(): WidgetStore {
    return this.#hub.widgets.store;
  }

  #modify(id: string, partial: Partial<WidgetInstance>): boolean {
    this.store.modifyWidget(id, partial);
    return true;
  }

  /**
   * Changes a record's position and size, and remembers them for its type, except for overlays, which always cover
   * their display.
   */
  #place(id: string, animate: boolean, geometry: { position?: Point; size?: Size } | false): boolean {
    // Reads the record first, so an unknown id throws before the type is changed.
    const { type, fullscreen } = this.#widget(id);
    if (geometry && fullscreen !== 'preferred') this.store.updateType(type, geometry);
    return this.#modify(id, { animate, ...geometry });
  }

  #allowed(id: string, right: 'allowMinimize' | 'allowMaximize' | 'allowDock'): boolean {
    // A right that isn't set counts as refused.
    return this.#widget(id)[right] === true;
  }

  #widget(id: string): WidgetInstance {
    const widget = this.store.getWidget(id);
    if (!widget) throw new Error(`Widget with instanceId ${id} not found`);
    return widget;
  }
}

/**
 * Works out the bounds and writes them directly into the given record, so it belongs inside an
 * `updateWidget` callback.
 */
function place(
  widget: WidgetInstance,
  area: Size,
  side: DockSide,
  wanted: Partial<Size> = {},
  snapDistance?: number,
): void {
  const { x, y, width, height } = calculateDockBounds({
    screenWorkArea: { x: 0, y: 0, ...area },
    side,
    ...wanted,
    snapDistance,
  });
  widget.position = { x, y };
  widget.size = { width, height };
}

function inside(screen: Size, { top = 0, bottom = 0, left = 0, right = 0 }: Partial<Insets> = {}): Size {
  // A 1000 by 800 page with a top inset of 40 gives 1000 by 760.
  return { width: screen.width - left - right, height: screen.height - top - bottom };
}

/** Returns the page's size; undefined if the hub doesn't run in a page. */
function pageViewport(): Size | undefined {
  const { innerWidth, innerHeight } = globalThis as { innerWidth?: number; innerHeight?: number };
  // A width or height of 0 also counts as having no page.
  return innerWidth && innerHeight ? { width: innerWidth, height: innerHeight } : undefined;
}
