import type { Rect } from '#common';
import type { WidgetInstance, WindowOps, WindowPatch } from '#hub';
import type { ShellWindow, View, WindowOptions } from '#platform/shell';
import type { WindowLifecycle } from './deskhost-widgets.ts';

/** What the hub's host hears of the widget windows. */
export interface WidgetWindowsListeners {
  windowCreated(instance: WidgetInstance, window: ShellWindow, widgetView: View): void;
  /** With the last record that the windows held of it. */
  windowClosed(instanceId: string, instance?: WidgetInstance): void;
  /** The widget has taken its splash view's place. */
  widgetRevealed(instanceId: string): void;
  widgetViewCreated(instanceId: string, page: View): void;
  windowPatch(instanceId: string, patch: WindowPatch): void;
}

export interface WidgetWindowsOptions {
  minimumSplashDurationMs: number;
  debug: boolean;
  windowOptions(instance: WidgetInstance): WindowOptions;
  listeners: WidgetWindowsListeners;
}

/** The windows of all widgets: each has one of its own. */
export interface WidgetWindows extends WindowLifecycle, WindowOps {
  getWindow(instanceId: string): ShellWindow | undefined;
  /** Spreads the windows over the work area of the hub's display. */
  repositionByWorkArea(workArea: Rect): void;
  destroy(): void | Promise<void>;
}
