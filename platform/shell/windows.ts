import type { Point, Rect, Size, Source } from '#common';
import type { Preventable } from './application.ts';
import type { View, ViewOptions } from './views.ts';

export type LevelName = 'normal' | 'floating' | 'screen-saver';

/** Where a window stands in the stack: among windows of one level the higher relative level (0 to 500) is on top. */
export interface Level {
  name: LevelName;
  relative: number;
}

/** What happens to clicks: the window takes them, or lets them through; moves may still be forwarded to its page. */
export type Clicks = 'taken' | 'through' | 'through-with-moves';

/** What can be said of a window and changed while it lives. */
export interface WindowTraits {
  title: string;
  /** A file path or data address of a picture. */
  icon: string | undefined;
  /** 0 to 1. */
  opacity: number;
  shadow: boolean;
  resizable: boolean;
  movable: boolean;
  minimizable: boolean;
  maximizable: boolean;
  fullScreenable: boolean;
  closable: boolean;
  focusable: boolean;
  skipTaskbar: boolean;
  clicks: Clicks;
  level: Level;
  visibleOnAllWorkspaces: boolean;
  visibleOnFullScreen: boolean;
  /** Width divided by height, kept while the user resizes; 0 is free. */
  aspectRatio: number;
  minimumSize: Size | undefined;
  maximumSize: Size | undefined;
  backgroundColor: string;
}

export interface WindowOptions extends Partial<WindowTraits> {
  /** Outer bounds; a missing place is the middle of the primary display. */
  bounds?: Partial<Rect>;
  /** In place of the bounds' size: the size of the page inside the frame. */
  contentSize?: Size;
  /** False: the window has no frame, and its page draws what it needs. */
  frame?: boolean;
  transparent?: boolean;
  /** "panel": a window that takes the focus without making its application the active one. */
  type?: 'normal' | 'panel';
  parent?: ShellWindow;
  /** Blocks its parent until it closes. */
  modal?: boolean;
  /** False: the window stays hidden until it is shown. */
  show?: boolean;
  /** The first click on a window without focus reaches its page. */
  acceptFirstMouse?: boolean;
  menuBarHidden?: boolean;
  /** The page that the window itself shows. */
  page?: ViewOptions;
}

export type ResizeEdge =
  'top' | 'right' | 'bottom' | 'left' | 'top-left' | 'top-right' | 'bottom-left' | 'bottom-right';

export type WindowEvents = {
  close: [event: Preventable];
  closed: [];
  focus: [];
  blur: [];
  show: [];
  hide: [];
  minimize: [];
  restore: [];
  maximize: [];
  unmaximize: [];
  'enter-full-screen': [];
  'leave-full-screen': [];
  move: [];
  /** The user is about to resize the window. */
  'will-resize': [event: Preventable, bounds: Rect, edge: ResizeEdge];
  resize: [];
  /** The user has finished resizing. */
  resized: [];
  /** The page wants another title for its window. */
  'title-change': [event: Preventable, title: string];
  'ready-to-show': [];
};

/** A number that names a window of any application on the desktop. */
export type WindowHandle = number;

export interface ShellWindow extends Source<WindowEvents> {
  readonly id: number;
  readonly handle: WindowHandle;
  readonly frame: boolean;
  readonly transparent: boolean;
  readonly type: 'normal' | 'panel';
  readonly parent: ShellWindow | undefined;
  /** The page that the window itself shows. */
  readonly page: View;
  readonly destroyed: boolean;

  /** A copy of what holds now. */
  traits(): WindowTraits;
  change(traits: Partial<WindowTraits>): void;

  bounds(): Rect;
  /** With `animate` macOS shows the way there; the new bounds hold at once everywhere. */
  setBounds(bounds: Partial<Rect>, options?: { animate?: boolean }): void;
  contentBounds(): Rect;
  setContentSize(size: Size): void;
  /** Bounds to which the window returns from minimized, maximized or full screen. */
  normalBounds(): Rect;
  center(): void;

  isVisible(): boolean;
  isFocused(): boolean;
  isMinimized(): boolean;
  isMaximized(): boolean;
  isFullScreen(): boolean;
  isOnActiveSpace(): boolean;

  /** Shows the window and focuses it. */
  show(): void;
  showInactive(): void;
  hide(): void;
  focus(): void;
  blur(): void;
  minimize(): void;
  restore(): void;
  maximize(): void;
  unmaximize(): void;
  setFullScreen(on: boolean): void;

  /** To the top of its level. */
  moveTop(): void;
  moveAbove(other: ShellWindow): void;

  /** Asks the window to close; "close" may hold it back. */
  close(): void;
  /** Closes it without asking. */
  destroy(): void;

  /** Views that lie in the window beside its own page, the lowest first. */
  views(): readonly View[];
  /** Creates a view; it shows nothing until it is attached. */
  createView(options: ViewOptions): View;
  /** Attaches a view on top of the others, or beneath them all; an attached one moves there. */
  attachView(view: View, options?: { beneath?: boolean }): void;
  detachView(view: View): void;

  /** In place of zooming, the zoom button of the frame calls this; `undefined` gives it its own work back. */
  setZoomAction(action: (() => void) | undefined): void;
  /** Asks for the user's attention without taking the focus. */
  flash(on: boolean): void;
}

export type WindowsEvents = {
  created: [window: ShellWindow];
  /** Any window of the suite got or lost the focus. */
  focus: [window: ShellWindow];
  blur: [window: ShellWindow];
  /** A line of the log of any of their pages. */
  console: [page: View, level: string, text: string];
};

export interface Windows extends Source<WindowsEvents> {
  create(options: WindowOptions): ShellWindow;
  all(): readonly ShellWindow[];
  focused(): ShellWindow | undefined;
  fromId(id: number): ShellWindow | undefined;
  /** The window that a page lies in. */
  ofPage(page: { readonly id: number }): ShellWindow | undefined;
  /** The topmost visible window at a point of the desktop. */
  at(point: Point): ShellWindow | undefined;
}
