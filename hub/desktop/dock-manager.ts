import { type Rect, sameRect } from '#common';
import { calculateDockBounds, type DockOptions, type WidgetInstance, type WindowPatch } from '#hub';
import type { ShellWindow } from '#platform/shell';
import { checkAutoDock, dockArea, isDraggedAwayFromDock } from './widget-docking.ts';

/** A live window and its record, which changes when the window docks. */
export interface DockableWindow {
  readonly window: ShellWindow;
  readonly widget: WidgetInstance;
}

interface DockManagerParts {
  find(instanceId: string): DockableWindow | undefined;
  /** Returns the area in which windows dock: the work area of the hub's display. */
  workArea(): Rect;
  sendWidgetUpdate(instanceId: string, patch: WindowPatch): void;
}

/** Docks widget windows to the edges of the screen: by command, and when they are dropped there. */
export class DockManager {
  readonly #parts: DockManagerParts;
  /** The bounds of windows when they were undocked. One that returned to an edge would otherwise dock again at once. */
  readonly #freedAt = new WeakMap<ShellWindow, Rect>();

  constructor(parts: DockManagerParts) {
    this.#parts = parts;
  }

  dockWidget(instanceId: string, options: DockOptions): void {
    const found = this.#find(instanceId, 'dock');
    if (!found) return;
    const { window, widget } = found;
    const { x, y, width, height } = window.bounds();
    widget.preState ??= {
      position: { x, y },
      size: { width, height },
      minSize: widget.minSize,
      maxSize: widget.maxSize,
    };
    widget.dockedSide = options.side;
    window.change({ minimumSize: undefined, maximumSize: undefined });
    const screenWorkArea = dockArea(widget, options.side, this.#parts.workArea());
    const bounds = calculateDockBounds({ ...options, screenWorkArea });
    console.log('Docking widget', instanceId, options.side, bounds);
    window.setBounds(bounds, { animate: true });
  }

  undockWidget(instanceId: string, bounds: Rect): void {
    const found = this.#find(instanceId, 'undock');
    if (!found) return;
    const { window, widget } = found;
    widget.dockedSide = undefined;
    widget.preState = undefined;
    window.setBounds(bounds);
    window.change({ minimumSize: widget.minSize, maximumSize: widget.maxSize });
    this.#freedAt.set(window, window.bounds());
  }

  /** Called when the user has moved a window. Returns whether it was docked or undocked by that. */
  handleDockDetection(instanceId: string, { window, widget }: DockableWindow, workArea: Rect): boolean {
    const bounds = window.bounds();
    if (widget.dockedSide) {
      const area = dockArea(widget, widget.dockedSide, workArea);
      if (!isDraggedAwayFromDock(bounds, widget.dockedSide, area)) return false;
      const free = { ...bounds, ...widget.preState?.position, ...widget.preState?.size };
      this.undockWidget(instanceId, free);
      this.#parts.sendWidgetUpdate(instanceId, {
        dockedSide: undefined,
        preState: undefined,
        position: { x: free.x, y: free.y },
        size: { width: free.width, height: free.height },
      });
      return true;
    }
    const freedAt = this.#freedAt.get(window);
    if (freedAt && sameRect(freedAt, bounds)) return false;
    const options = checkAutoDock(widget, bounds, workArea);
    if (!options) return false;
    this.dockWidget(instanceId, options);
    this.#parts.sendWidgetUpdate(instanceId, { dockedSide: options.side, preState: widget.preState });
    return true;
  }

  #find(instanceId: string, action: 'dock' | 'undock'): DockableWindow | undefined {
    const found = this.#parts.find(instanceId);
    if (!found) {
      console.warn(`Cannot ${action} widget: widget window or metadata ${instanceId} not found or destroyed`);
    }
    return found;
  }
}
