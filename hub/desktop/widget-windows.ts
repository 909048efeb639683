import type { Rect } from '#common';
import type { WidgetInstance, WindowOps, WindowPatch } from '#hub';
import type { ShellWindow, View, WindowOptions } from '#platform/shell';
import type { WindowLifecycle } from './deskhost-widgets.ts';
import type { WindowPlacement } from './window-placement.ts';

/** What the hub's host hears of the widget windows. */
export interface WidgetWindowListeners {
  onCreated(widget: WidgetInstance, window: ShellWindow, widgetView: View): void;
  /** With the last record that the windows held of it. */
  onClosed(instanceId: string, widget?: WidgetInstance): void;
  /** The widget has taken its splash view's place. */
  onWindowLoaded(instanceId: string): void;
  /** The widget begins anew. */
  onWindowReload(instanceId: string): void;
  /** Before the view's page loads. */
  onWidgetViewCreated(instanceId: string, page: View): void;
  /** What somebody has done to the window. */
  onWidgetPatch(instanceId: string, patch: WindowPatch): void;
}

export interface WidgetWindowsOptions {
  /** The application's own options for a widget's window; they win over those that follow from the record. */
  createWidgetConfig(widget: WidgetInstance): WindowOptions;
  minimumSplashDurationMs: number;
  debug: boolean;
  listeners: WidgetWindowListeners;
  placement: WindowPlacement;
}

/** The windows of all widgets: each has one of its own. */
export interface WidgetWindows extends WindowLifecycle, WindowOps {
  getWidgetWindow(instanceId: string): ShellWindow | undefined;
  /** Spreads the windows over the work area of the display to which the hub has moved. */
  repositionByWorkArea(workArea: Rect): void;
  destroy(): void | Promise<void>;
}
