import type { Point, Size } from '#common';
import type { DockSide } from '../util/docking.ts';

export interface Insets {
  top: number;
  bottom: number;
  left: number;
  right: number;
}

export type DockSettings = Partial<
  Record<DockSide, { bounds?: Partial<Insets>; snapDistance?: number } & Partial<Size>>
>;

/** One entry of the hub's catalog: what every new instance of the type starts from. */
export interface WidgetTypeRecord {
  type: string;
  name: string;
  entry: string;
  icon: string;
  splashIcon?: string;
  defaultSize?: Size;
  minSize?: Size;
  maxSize?: Size;
  capabilities?: readonly string[];
  maximumInstances?: number;
  transparent?: boolean;
  windowChrome?: string;
  fullscreen?: string;
  stackingLayer?: string;
  alwaysOnTop?: boolean;
  /** The level among windows that stay on top: "menu", "high", or by default lower than both. */
  alwaysOnTopLevel?: string;
  visibleOnAllWorkspaces?: boolean;
  backgroundColor?: string;
  backgroundThrottling?: boolean;
  /** Sizes are those of the page, not of the frame. */
  useContentSize?: boolean;
  lockAspectRatio?: boolean;
  skipTaskbar?: boolean;
  allowMove?: boolean;
  allowResize?: boolean;
  allowMinimize?: boolean;
  allowMaximize?: boolean;
  allowFullscreen?: boolean;
  allowDock?: boolean;
  /** A window that is dropped at an edge docks there. */
  allowAutoDock?: boolean;
  hideSplashMode?: string;
  showWindowMode?: string;
  /** "remember-last" (the default) or "minimal-overlap". */
  positionMode?: string;
  host?: string;
  useSecureChannel?: boolean;
  providesServices?: unknown;
  canAddMoreOfType?: boolean;
  disabled?: boolean;
  /** "hidden" for types that only a saved catalog knows. */
  group?: string;
  /** The position and size of the last instance. */
  position?: Point;
  size?: Size;
  bounds?: Insets;
  dockSettings?: DockSettings;
  dockedSide?: DockSide;
  isMaximized?: boolean;
}

/** A live widget: a copy of its type's record, with its own fields. */
export interface WidgetInstance extends WidgetTypeRecord {
  instanceId: string;
  locale?: string;
  /** Milliseconds since the epoch. */
  lastLoad?: number;
  /** The origin that the widget's page is expected to have. */
  domain?: string;
  frameUrl?: string;
  defaultPosition?: Point;
  zIndexOffset?: number;
  readiness?: 'ready' | 'disconnected';
  isLoaded?: boolean;
  isConnected?: boolean;
  showWindow?: boolean;
  showSplash?: boolean;
  error?: unknown;
  /** Whether to animate the next change of position or size. */
  animate?: boolean;
  isMinimized?: boolean;
  isFullscreen?: boolean;
  opacity?: number;
  /** The position and sizes before the window was docked. */
  preState?: { position: Point; size: Size; minSize?: Size; maxSize?: Size };
  tags?: unknown;
}

export type WindowPatch = Partial<
  Pick<WidgetInstance, 'position' | 'size' | 'isFullscreen' | 'dockedSide' | 'preState'>
>;
