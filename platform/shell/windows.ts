import type { Point, Rect, Size, Source } from '#common';
import type { Preventable } from './application.ts';
import type { View, ViewOptions } from './views.ts';

export type LevelName = 'normal' | 'floating' | 'screen-saver';

/** The stacking level of a window. Within one level, the window with the higher relative level (0 to 500) is on top. */
export interface Level {
  name: LevelName;
  relative: number;
}

/** Whether the window takes clicks or lets them through. In that case, moves may still be forwarded to its page. */
export type Clicks = 'taken' | 'through' | 'through-with-moves';

/** The properties of a window that can be changed after its creation. */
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
  /** False: the window stays visible, but nobody can use it. */
  enabled: boolean;
  skipTaskbar: boolean;
  clicks: Clicks;
  level: Level;
  visibleOnAllWorkspaces: boolean;
  visibleOnFullScreen: boolean;
  /** Width divided by height, kept while the user resizes the window; 0 allows any. */
  aspectRatio: number;
  minimumSize: Size | undefined;
  maximumSize: Size | undefined;
  backgroundColor: string;
}

export interface WindowOptions extends Partial<WindowTraits> {
  /** Outer bounds. Without a position, the window is centred on the primary display. */
  bounds?: Partial<Rect>;
  /** The size of the page inside the frame, instead of a size in `bounds`. */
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
  /** The page wants to change the title of its window. */
  'title-change': [event: Preventable, title: string];
  'ready-to-show': [];
};

/** The system's number for a window, of any application. */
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

  /** Returns a copy of the present traits. */
  traits(): WindowTraits;
  change(traits: Partial<WindowTraits>): void;

  bounds(): Rect;
  /** Sets the bounds, which apply at once. With `animate`, macOS shows the window moving there. */
  setBounds(bounds: Partial<Rect>, options?: { animate?: boolean }): void;
  contentBounds(): Rect;
  setContentSize(size: Size): void;
  /** The bounds that the window gets again after it was minimized, maximized or in full screen. */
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

  /** Raises the window to the top of its level. */
  moveTop(): void;
  moveAbove(other: ShellWindow): void;

  /** Asks the window to close. Listeners may prevent "close". */
  close(): void;
  /** Closes the window without asking. */
  destroy(): void;

  /** The views attached to the window, without its own page, the lowest first. */
  views(): readonly View[];
  /** Creates a view; it shows nothing until it is attached. */
  createView(options: ViewOptions): View;
  /** Attaches a view on top of the others, or beneath them all; an attached one moves there. */
  attachView(view: View, options?: { beneath?: boolean }): void;
  detachView(view: View): void;

  /** Makes the zoom button of the frame call this instead of zooming; `undefined` restores the default. */
  setZoomAction(action: (() => void) | undefined): void;
  /** Asks for the user's attention without taking the focus. */
  flash(on: boolean): void;
}

export type WindowsEvents = {
  created: [window: ShellWindow];
  /** Any window of the suite got or lost the focus. */
  focus: [window: ShellWindow];
  blur: [window: ShellWindow];
  /** A page of any window has logged a line. */
  console: [page: View, level: string, text: string];
};

export interface Windows extends Source<WindowsEvents> {
  create(options: WindowOptions): ShellWindow;
  all(): readonly ShellWindow[];
  focused(): ShellWindow | undefined;
  fromId(id: number): ShellWindow | undefined;
  /** Returns the window that contains a page. */
  ofPage(page: { readonly id: number }): ShellWindow | undefined;
  /** Returns the topmost visible window at a point of the desktop. */
  at(point: Point): ShellWindow | undefined;
}
