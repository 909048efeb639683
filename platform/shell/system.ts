import type { Rect, Size, Source } from '#common';
import type { ShellWindow } from './windows.ts';

export type PowerEvents = {
  'lock-screen': [];
  'unlock-screen': [];
  suspend: [];
  resume: [];
  /** The system shuts down, or the program that started the suite wants it to end. */
  shutdown: [];
};

export type Power = Source<PowerEvents>;

export type MenuRole =
  | 'about'
  | 'hide'
  | 'hide-others'
  | 'unhide'
  | 'quit'
  | 'undo'
  | 'redo'
  | 'cut'
  | 'copy'
  | 'paste'
  | 'delete'
  | 'select-all'
  | 'minimize'
  | 'close'
  | 'toggle-full-screen'
  | 'front'
  | 'services'
  | 'actual-size'
  | 'zoom-in'
  | 'zoom-out'
  | 'edit'
  | 'window'
  | 'help'
  | 'reload'
  | 'developer-tools';

/**
 * A menu entry. One with a role needs nothing else: label, shortcut and action are the system's own, but can be
 * overridden here.
 */
export interface MenuItem {
  id?: string;
  type?: 'normal' | 'separator' | 'checkbox';
  label?: string;
  role?: MenuRole;
  /** For example "CommandOrControl+Shift+I". */
  accelerator?: string;
  visible?: boolean;
  enabled?: boolean;
  checked?: boolean;
  icon?: string;
  submenu?: readonly MenuItem[];
  click?: () => void;
}

export interface Menus {
  /**
   * Replaces the menu bar of the application. If undefined, macOS shows a default menu with which the user can at least
   * hide and quit the application.
   */
  setApplicationMenu(items: readonly MenuItem[] | undefined): void;
  setDockMenu(items: readonly MenuItem[] | undefined): void;
}

export interface TrayClick {
  control: boolean;
  bounds: Rect;
}

export type TrayEvents = {
  click: [click: TrayClick];
  'right-click': [click: TrayClick];
};

export interface Tray extends Source<TrayEvents> {
  setToolTip(text: string): void;
  popUpMenu(items: readonly MenuItem[]): void;
  destroy(): void;
}

export interface Trays {
  /** Creates a tray icon. `image` is a file path or data address. */
  create(image: string): Tray;
}

export interface SaveDialogOptions {
  title?: string;
  defaultPath?: string;
  filters?: readonly { name: string; extensions: readonly string[] }[];
}

export interface Dialogs {
  /** Returns the path that the user chose; undefined if she cancelled. */
  save(options: SaveDialogOptions, window?: ShellWindow): Promise<string | undefined>;
}

export interface Clipboard {
  /** Copies a PNG. */
  writeImage(png: Uint8Array): Promise<void>;
}

export interface CaptureSource {
  id: string;
  name: string;
  displayId?: number;
  /** A PNG data address; empty for a window that isn't visible. */
  thumbnail: string;
  /** A data address. */
  appIcon?: string;
}

/** Taking a picture takes a while, but only one moment of it is visible in the picture. */
export interface PictureMoments {
  /** Called before the picture is taken. Resolves when everything that must not be in it has disappeared. */
  clear(): Promise<unknown>;
  /** Called when the picture has been taken, before it is delivered: the display may change again. */
  taken(): void;
}

/** Takes pictures of displays and windows. Both methods reject if that isn't possible. */
export interface Capture {
  /** A PNG of a display with everything drawn on it. */
  screen(displayId: number, moments?: PictureMoments): Promise<Uint8Array>;
  /** Returns the displays and windows that the user can share. `onDisplayMediaRequest` expects the id of one. */
  sources(options: { kinds: readonly ('screen' | 'window')[]; thumbnail: Size }): Promise<readonly CaptureSource[]>;
}

/** The system's encryption of texts for the signed-in user of this machine. */
export interface Encryption {
  isAvailable(): boolean;
  encrypt(text: string): Uint8Array;
  /** Throws when the bytes were not encrypted here, or were changed. */
  decrypt(bytes: Uint8Array): string;
}
