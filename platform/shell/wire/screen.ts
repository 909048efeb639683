import type { Point, Rect } from '#common';
import type { Display, MenuItem, ResizeEdge, WindowTraits } from '#platform/shell';

/** A view as the screen draws it: one frame. */
export interface DrawnView {
  id: number;
  /** The address on the suite's own server. It holds a ticket for one load, so a frame takes it only with a new `load` number. */
  src: string;
  load: number;
  /** The origins on the suite's server whose pages may use camera, microphone, clipboard and the picture of the screen. */
  trusted: readonly string[];
  /** The frame's name, which the page's bridge reads before anything else runs. */
  name: string;
  /** Relative to the window's content; `undefined` fills it. */
  bounds?: Rect;
  visible: boolean;
  transparent: boolean;
  backgroundColor?: string;
}

export interface DrawnWindow {
  id: number;
  traits: WindowTraits;
  bounds: Rect;
  frame: boolean;
  transparent: boolean;
  visible: boolean;
  minimized: boolean;
  maximized: boolean;
  fullScreen: boolean;
  focused: boolean;
  /** It glides to its bounds. */
  gliding: boolean;
  /** Its button in the taskbar asks for attention. */
  flashing: boolean;
  modal: boolean;
  parent?: number;
  /** Blocked by a modal child. */
  blocked: boolean;
  /** Whose window: one of the suite's, a page of the system browser, or a plain one of another application. */
  owner: 'suite' | 'browser' | 'other';
  /** For the system browser: the address that it shows to the user. */
  address?: string;
  /** The lowest first. */
  views: readonly DrawnView[];
}

export interface DrawnTray {
  id: number;
  image: string;
  toolTip: string;
}

export interface DrawnMenuItem extends Omit<MenuItem, 'click' | 'submenu'> {
  /** What the screen says when it is chosen. */
  choice: number;
  submenu?: readonly DrawnMenuItem[];
}

export interface DrawnDesktop {
  platform: 'win32' | 'darwin' | 'linux';
  displays: readonly Display[];
  primaryDisplay: number;
  dark: boolean;
  locked: boolean;
  trays: readonly DrawnTray[];
  applicationName: string;
  applicationMenu?: readonly DrawnMenuItem[];
  dockMenu?: readonly DrawnMenuItem[];
  dockVisible: boolean;
  applicationHidden: boolean;
}

/** From the main process to the screen. What is drawn from `window` replaces what that window was. */
export type ToScreen =
  | { type: 'desktop'; desktop: DrawnDesktop }
  | { type: 'window'; window: DrawnWindow }
  | { type: 'window-gone'; id: number }
  /** Window ids, the lowest first, levels already reckoned with. */
  | { type: 'order'; ids: readonly number[] }
  | { type: 'menu'; items: readonly DrawnMenuItem[]; at: Point }
  /** Puts the keyboard focus into a frame. */
  | { type: 'focus-view'; window: number; view: number }
  /** A dialog of the system: the answer comes with the same id. */
  | { type: 'save-dialog'; id: number; title: string; path: string; extensions: readonly string[] }
  | { type: 'capture'; id: number; display: number }
  /** Another tab has taken the screen over, or the suite ends. */
  | { type: 'leave'; reason: 'taken-over' | 'ended' };

/** From the screen to the main process: what the person before it did. */
export type FromScreen =
  | { type: 'hello'; size: { width: number; height: number } }
  /** The browser window has another size now. The first display follows it when no displays were asked for. */
  | { type: 'viewport'; size: { width: number; height: number } }
  /** A press anywhere on a window, its frame included. */
  | { type: 'press-window'; id: number }
  | { type: 'press-desktop' }
  | { type: 'move'; id: number; bounds: Rect; done: boolean }
  | { type: 'resize'; id: number; bounds: Rect; edge: ResizeEdge; done: boolean }
  | { type: 'button'; id: number; button: 'close' | 'minimize' | 'zoom' }
  /** A window's button in the taskbar, or the suite's icon in the dock when there is no id. */
  | { type: 'taskbar'; id?: number }
  | { type: 'tray'; id: number; button: 'left' | 'right'; control: boolean; bounds: Rect }
  | { type: 'choose'; choice: number }
  | { type: 'cursor'; at: Point }
  | { type: 'displays'; change: DisplayChange }
  | { type: 'power'; event: 'lock-screen' | 'unlock-screen' | 'suspend' | 'resume' }
  /** Opens a plain window of another application. */
  | { type: 'notes' }
  | { type: 'save-dialog'; id: number; path?: string }
  /** A PNG data address; empty when the browser gave no picture. */
  | { type: 'capture'; id: number; png: string }
  /** What stands in the address line of a browser window, as typed. */
  | { type: 'browse'; window: number; address: string };

export type DisplayChange =
  | { kind: 'add'; size: { width: number; height: number }; label?: string }
  | { kind: 'remove'; id: number }
  | { kind: 'resize'; id: number; size: { width: number; height: number } };
