import type { Point, Rect } from '#common';
import type { Display, MenuItem, Notification, ResizeEdge, WindowTraits } from '#platform/shell';
import type { AnyQuestion } from './questions.ts';

/** Whose window: one of the suite's, a page of the system browser, developer tools, or another application's plain one. */
export type WindowOwner = 'suite' | 'browser' | 'developer-tools' | 'other';

export interface LogLine {
  level: string;
  text: string;
}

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
  zoom: number;
  backgroundColor?: string;
}

export interface DrawnWindow {
  id: number;
  traits: WindowTraits;
  bounds: Rect;
  /** The window goes to its bounds where everybody sees it. */
  animated: boolean;
  frame: boolean;
  transparent: boolean;
  visible: boolean;
  minimized: boolean;
  maximized: boolean;
  fullScreen: boolean;
  focused: boolean;
  /** Its button in the taskbar asks for attention. */
  flashing: boolean;
  modal: boolean;
  parent?: number;
  /** Blocked by a modal child. */
  blocked: boolean;
  owner: WindowOwner;
  /** For the system browser: the address that it shows to the user, and whether there is a page to go back to. */
  address?: string;
  canGoBack?: boolean;
  /** For the developer tools: what the page has logged and answered, the oldest first. */
  log?: readonly LogLine[];
  /** The lowest first. */
  views: readonly DrawnView[];
}

export interface DrawnTray {
  id: number;
  image: string;
  toolTip: string;
}

export interface DrawnMenuItem extends Omit<MenuItem, 'click' | 'submenu'> {
  label: string;
  /** What the screen says when it is chosen. */
  choice: number;
  submenu?: readonly DrawnMenuItem[];
}

export interface DrawnDesktop {
  platform: 'win32' | 'darwin' | 'linux';
  /** The system's language. */
  language: string;
  displays: readonly Display[];
  primaryDisplay: number;
  /** The system's theme, and that of the suite's own windows. */
  dark: boolean;
  applicationDark: boolean;
  locked: boolean;
  trays: readonly DrawnTray[];
  applicationName: string;
  applicationVersion: string;
  /** A data address. */
  applicationIcon: string;
  applicationMenu?: readonly DrawnMenuItem[];
  dockMenu?: readonly DrawnMenuItem[];
  /** Of the devices that can be attached here. */
  devicesMenu?: readonly DrawnMenuItem[];
  dockVisible: boolean;
  applicationHidden: boolean;
  notification?: Notification;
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
  /** The system's own words about the suite. */
  | { type: 'about' }
  /** The answer, or the refusal, comes with the same id. */
  | ({ type: 'ask'; id: number } & AnyQuestion)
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
  /** A window's button in the taskbar, or without an id the suite's own one there or in the dock. */
  | { type: 'taskbar'; id?: number }
  | { type: 'tray'; id: number; button: 'left' | 'right'; control: boolean; bounds: Rect }
  | { type: 'choose'; choice: number }
  | { type: 'cursor'; at: Point }
  | { type: 'displays'; change: DisplayChange }
  | { type: 'power'; event: 'lock-screen' | 'unlock-screen' | 'suspend' | 'resume' }
  /** Opens a plain window of another application. */
  | { type: 'notes' }
  | { type: 'dismiss-notification' }
  | { type: 'answer'; id: number; value: unknown }
  | { type: 'refusal'; id: number; reason: string }
  /** What stands in the address line of a browser window, as typed. */
  | { type: 'browse'; window: number; address: string }
  | { type: 'go-back'; window: number }
  /** A script that somebody has typed into developer tools. */
  | { type: 'run-script'; window: number; script: string };

export type DisplayChange =
  | { kind: 'add'; size: { width: number; height: number }; label?: string }
  | { kind: 'remove'; id: number }
  | { kind: 'resize'; id: number; size: { width: number; height: number } };
