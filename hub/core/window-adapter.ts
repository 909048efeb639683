import type { Point, Size } from '#common';
import type { DockSide } from '../util/docking.ts';

/** What is left out stays as it is. */
export interface MoveOptions extends Partial<Point> {
  animate?: boolean;
  boundaryMargin?: number;
}

/** What is left out stays as it is. */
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

/** What can be done to a widget's window: each operation and what it takes beside the instance id. */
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

/** Carries the operations out. Each answers whether it was done: a widget's record may forbid it. */
export type WindowAdapter = {
  [Name in keyof WindowOperations]: (instanceId: string, ...args: WindowOperations[Name]) => boolean;
} & { openExternalUrl(url: string): void };

/** The platform's own window operations, as many of them as it has. */
export type WindowOps = {
  [Name in keyof WindowOperations]?: (instanceId: string, ...args: WindowOperations[Name]) => unknown;
} & { openExternalUrl?(url: string): unknown };
