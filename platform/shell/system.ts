import type { Rect, Size, Source } from '#common';
import type { ShellWindow } from './windows.ts';

export type PowerEvents = {
  'lock-screen': [];
  'unlock-screen': [];
  suspend: [];
  resume: [];
  /** The system, or whoever started the suite, wants it to end. */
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

/** With a role an entry needs nothing else: label, keys and work are the system's own. What is given here replaces them. */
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
   * The menu bar of the application, a new list in place of the one before. Without one macOS shows a menu of its own,
   * where the application can at least be hidden and quit.
   */
  setApplicationMenu(items: readonly MenuItem[] | undefined): void;
  setDockMenu(items: readonly MenuItem[] | undefined): void;
  popUp(items: readonly MenuItem[], window?: ShellWindow): void;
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
  setImage(image: string): void;
  setToolTip(text: string): void;
  setMenu(items: readonly MenuItem[] | undefined): void;
  popUpMenu(items?: readonly MenuItem[]): void;
  destroy(): void;
}

export interface Trays {
  /** A picture as a file path or data address. */
  create(image: string): Tray;
}

export interface SaveDialogOptions {
  title?: string;
  defaultPath?: string;
  filters?: readonly { name: string; extensions: readonly string[] }[];
}

export interface Dialogs {
  /** The path that the user chose, or nothing. */
  save(options: SaveDialogOptions, window?: ShellWindow): Promise<string | undefined>;
}

export interface Clipboard {
  /** A PNG. */
  writeImage(png: Uint8Array): Promise<void>;
  writeText(text: string): Promise<void>;
}

export interface CaptureSource {
  id: string;
  name: string;
  displayId?: number;
  /** A PNG data address, empty for a window that can't be seen. */
  thumbnail: string;
  /** A data address. */
  appIcon?: string;
}

/** To take a picture needs a while, but only one moment of it counts. */
export interface PictureMoments {
  /** The picture is taken as soon as this resolves: what was shown until then, and isn't to be in it, is gone. */
  clear(): Promise<unknown>;
  /** The picture is taken, and on its way: the display may change again. */
  taken(): void;
}

/** Both fail, and say why, where no picture can be taken. */
export interface Capture {
  /** A PNG of a display with everything drawn on it. */
  screen(displayId: number, moments?: PictureMoments): Promise<Uint8Array>;
  /** The screens and the windows that a person could share; the id of one answers `onDisplayMediaRequest`. */
  sources(options: { kinds: readonly ('screen' | 'window')[]; thumbnail: Size }): Promise<readonly CaptureSource[]>;
}

/** The system's encryption of texts for the signed-in user of this machine. */
export interface Encryption {
  isAvailable(): boolean;
  encrypt(text: string): Uint8Array;
  /** Throws when the bytes were not encrypted here, or were changed. */
  decrypt(bytes: Uint8Array): string;
}
