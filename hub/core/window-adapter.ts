import type { Point, Size } from '#common';
import type { DockSide } from '../util/docking.ts';

/** Fields that are left out stay unchanged. */
export interface MoveOptions extends Partial<Point> {
  animate?: boolean;
  boundaryMargin?: number;
}

/** Fields that are left out stay unchanged. */
export interface ResizeOptions extends Partial<Size>, Partial<Point> {
  animate?: boolean;
}

export interface AlwaysOnTopOptions {
  alwaysOnTop: boolean;
  level?: string;
  relativeLevel?: number;
}

export interface DockOptions {
  side: DockSide;
  width?: number;
  height?: number;
  snapDistance?: number;
}

/** The operations on a widget's window, with their arguments after the instance id. */
export type WindowOperations = {
  moveWidgetToTop: [];
  focusWidget: [];
  moveWidget: [options: MoveOptions];
  resizeWidget: [options: ResizeOptions];
  minimizeWidget: [];
  maximizeWidget: [];
  restoreWidget: [];
  setWidgetAlwaysOnTop: [options: AlwaysOnTopOptions];
  hideWidget: [];
  showWidget: [];
  setWidgetOpacity: [opacity: number];
  setWidgetTitle: [title: string];
  setWidgetIcon: [icon: string];
  setWidgetFullscreen: [on: boolean];
  dockWidget: [options: DockOptions];
  undockWidget: [];
  showSplash: [show: boolean];
  setWidgetError: [error: unknown];
};

/** Runs the operations. Each returns whether it was done, because a widget's record may forbid it. */
export type WindowAdapter = {
  [Name in keyof WindowOperations]: (instanceId: string, ...args: WindowOperations[Name]) => boolean;
} & { openExternalUrl(url: string): void };

/** The platform's own window operations. Any of them may be missing. */
export type WindowOps = {
  [Name in keyof WindowOperations]?: (instanceId: string, ...args: WindowOperations[Name]) => unknown;
} & { openExternalUrl?(url: string): unknown };
