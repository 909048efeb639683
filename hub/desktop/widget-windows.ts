import type { Rect } from '#common';
import type { WidgetInstance, WindowOps, WindowPatch } from '#hub';
import type { ShellWindow, View, WindowOptions } from '#platform/shell';
import type { WindowLifecycle } from './deskhost-widgets.ts';
import type { WindowPlacement } from './window-placement.ts';

/** Events of the widget windows. */
export interface WidgetWindowListeners {
  onCreated(widget: WidgetInstance, window: ShellWindow, widgetView: View): void;
  /** The widget's window has closed. `widget` is the last record that the window code had. */
  onClosed(instanceId: string, widget?: WidgetInstance): void;
  /** The widget has replaced its splash view. */
  onWindowLoaded(instanceId: string): void;
  /** The widget is loading again. */
  onWindowReload(instanceId: string): void;
  /** A widget's view was created. Its page isn't loading yet. */
  onWidgetViewCreated(instanceId: string, page: View): void;
  /** The user has changed the window. */
  onWidgetPatch(instanceId: string, patch: WindowPatch): void;
}

export interface WidgetWindowsOptions {
  /** Returns the application's own options for a widget's window. They override those that follow from the record. */
  createWidgetConfig(widget: WidgetInstance): WindowOptions;
  minimumSplashDurationMs: number;
  debug: boolean;
  listeners: WidgetWindowListeners;
  placement: WindowPlacement;
}

/** The windows of all widgets. */
export interface WidgetWindows extends WindowLifecycle, WindowOps {
  getWidgetWindow(instanceId: string): ShellWindow | undefined;
  /** Distributes the windows over the work area of the hub's new display. */
  repositionByWorkArea(workArea: Rect): void;
  destroy(): void | Promise<void>;
}
