import type { Point, Rect } from '#common';
import type { Display, MenuItem, Notification, ResizeEdge, WindowTraits } from '#platform/shell';
import type { AnyQuestion } from './questions.ts';

/** Who a window belongs to: the suite, the system browser, the developer tools, or another application. */
export type WindowOwner = 'suite' | 'browser' | 'developer-tools' | 'other';

export interface LogLine {
  level: string;
  text: string;
}

/** A view as the screen draws it: one frame. */
export interface DrawnView {
  id: number;
  /**
   * The address on the suite's own server. It contains a ticket for one load, so the frame uses it only when `load` has
   * increased.
   */
  src: string;
  load: number;
  /**
   * The origins on the suite's server whose pages may use camera, microphone, clipboard and the picture of the screen.
   */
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
  /** Whether the window moves to its bounds with an animation. */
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
  /** The number that the screen sends when the entry is chosen. */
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
  /** What the system calls its browser. */
  browserName: string;
  applicationVersion: string;
  /** A data address. */
  applicationIcon: string;
  applicationMenu?: readonly DrawnMenuItem[];
  dockMenu?: readonly DrawnMenuItem[];
  /** The menu of simulated devices. */
  devicesMenu?: readonly DrawnMenuItem[];
  dockVisible: boolean;
  notification?: Notification;
}

/** Messages from the main process to the screen. A `window` message replaces that window's whole previous state. */
export type ToScreen =
  | { type: 'desktop'; desktop: DrawnDesktop }
  | { type: 'window'; window: DrawnWindow }
  | { type: 'window-gone'; id: number }
  /** Window ids in stacking order, the lowest first. Levels are already taken into account. */
  | { type: 'order'; ids: readonly number[] }
  | { type: 'menu'; items: readonly DrawnMenuItem[]; at: Point }
  /** Puts the keyboard focus into a frame. */
  | { type: 'focus-view'; window: number; view: number }
  /** Shows the system's dialog about the suite. */
  | { type: 'about' }
  /** A request. The reply, or the refusal, has the same id. */
  | ({ type: 'ask'; id: number } & AnyQuestion)
  /** Another tab has taken the screen over, or the suite ends. */
  | { type: 'leave'; reason: 'taken-over' | 'ended' };

/** Messages from the screen to the main process: what the user did. */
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
  /** The user pressed a window's taskbar button, or without an id the suite's own button there or in the dock. */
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
  /** The user entered an address in a browser window. */
  | { type: 'browse'; window: number; address: string }
  | { type: 'go-back'; window: number }
  /** The user entered a script in the developer tools. */
  | { type: 'run-script'; window: number; script: string };

export type DisplayChange =
  | { kind: 'add'; size: { width: number; height: number }; label?: string }
  | { kind: 'remove'; id: number }
  | { kind: 'resize'; id: number; size: { width: number; height: number } };
