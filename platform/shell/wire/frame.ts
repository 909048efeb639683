import type { Point, Rect } from '#common';
import type { CaptureSourceId } from './questions.ts';

/** A keyboard shortcut for an entry of the application's menu. */
export interface Accelerator {
  choice: number;
  /** The web's name of the key, in lower case. */
  key: string;
  alt: boolean;
  control: boolean;
  meta: boolean;
  shift: boolean;
}

/** Messages from a page to the screen, by `postMessage`: only what the screen itself must know. */
export type FromFrame =
  /** A new document has started, which doesn't have the state that was sent to the previous one. */
  | { tessaro: 'started' }
  /** The pointer moved over the page, in its own coordinates. Only sent while a window above forwards moves. */
  | { tessaro: 'pointer'; at: Point }
  /** A press on the page, in its own coordinates: open menus close, and the focus may follow. */
  | { tessaro: 'press'; at: Point }
  /** The page has the keyboard. Without a press before it, it took the focus by itself. */
  | { tessaro: 'focused' }
  /** F6 was pressed: as on other desktops, the keyboard focus moves to the taskbar or the menu bar. */
  | { tessaro: 'leave-page' }
  /** The user pressed the shortcut of a menu entry, and the page didn't handle it. */
  | { tessaro: 'accelerator'; choice: number }
  /** The colour scheme of the page's document, as in its styles. */
  | { tessaro: 'color-scheme'; scheme: string }
  /** The page may capture one display or window of this tab, and asks for the crop target. */
  | { tessaro: 'share'; source: CaptureSourceId }
  /** The user drags a region that moves the frameless window. Positions are those of the whole screen. */
  | { tessaro: 'drag'; step: 'start' | 'move' | 'end'; at: Point };

export type ToFrame =
  /**
   * The pointer moved over a window that lets clicks through, in the page's coordinates; undefined when it has left.
   */
  | { tessaro: 'moved'; at: Point | undefined }
  | { tessaro: 'watch-pointer'; on: boolean }
  /** The areas of the page that other windows cover, in its own coordinates. A page can't know them by itself. */
  | { tessaro: 'covered'; by: readonly Rect[] }
  /** What the page must crop its capture to; undefined for the whole tab. */
  | { tessaro: 'share'; source: CaptureSourceId; target: object | undefined }
  | { tessaro: 'share-ended'; source: CaptureSourceId }
  | { tessaro: 'accelerators'; accelerators: readonly Accelerator[] };
