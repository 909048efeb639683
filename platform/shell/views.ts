import type { Rect, Source } from '#common';
import type { Preventable } from './application.ts';

/**
 * Which pages have a view's rights: those whose address begins with one of these origins. `file:` stands for the
 * suite's own pages.
 */
export interface PageRights {
  kind: string;
  origins: readonly string[];
}

export interface ViewOptions {
  /** The kind of the page, and the addresses for which it is valid. Without rights, a page has no channels. */
  rights?: PageRights;
  /** The path of a script that runs in the view's documents before their own scripts. */
  bridge?: string;
  /** Arguments of the page's process, in the form `--<name>=<value>`. */
  args?: readonly string[];
  /** The name of a persistent cookie store; by default the common one. */
  partition?: string;
  /** False: the page isn't slowed down while it is hidden. */
  backgroundThrottling?: boolean;
  transparent?: boolean;
  /** The colour behind the page; by default white, or none if the view is transparent. */
  backgroundColor?: string;
}

export interface LoadOptions {
  referrer?: string;
  headers?: Readonly<Record<string, string>>;
}

/** A file of the suite's own pages, with what follows its path. */
export interface FileAddress {
  query?: Readonly<Record<string, string>>;
  /** A route such as "/signin". */
  hash?: string;
}

export interface KeyInput {
  type: 'keyDown' | 'keyUp';
  /** The web's name of the key: "ArrowLeft", "a". */
  key: string;
  code: string;
  alt: boolean;
  control: boolean;
  meta: boolean;
  shift: boolean;
  repeat: boolean;
}

/** A key that is withheld from the page. Modifiers that are left out may be pressed or not. */
export interface DeclaredKey {
  key: string;
  modifiers?: Partial<Record<'alt' | 'control' | 'meta' | 'shift', boolean>>;
}

interface WindowOpenRequest {
  url: string;
  name: string;
}

export type ViewEvents = {
  'load-started': [url: string];
  /** The document and what it needs have loaded. */
  'load-finished': [url: string];
  'load-failed': [failure: { url: string; code: number; description: string }];
  /** The server answered with a redirect of the view's document. */
  redirect: [event: Preventable, url: string];
  /** `status`: the server's response to a new document. Undefined if only the address has changed. */
  navigated: [url: string, status?: number];
  /** A declared key was pressed. The page didn't get it. */
  key: [input: KeyInput];
  /** The page tried to open a window, which is never allowed. */
  'window-open': [request: WindowOpenRequest];
  'title-changed': [title: string];
  focus: [];
  blur: [];
  console: [level: string, text: string];
  destroyed: [];
};

/** One live page. Its id stays the same when it reloads. */
export interface View extends Source<ViewEvents> {
  readonly id: number;
  readonly destroyed: boolean;

  load(url: string, options?: LoadOptions): Promise<void>;
  loadFile(path: string, address?: FileAddress): Promise<void>;
  reload(): void;
  stop(): void;
  /** The real address, never one of the shell's own names. */
  url(): string;
  title(): string;
  isLoading(): boolean;

  /** Relative to the window's content. The window's own page always fills it. */
  bounds(): Rect;
  setBounds(bounds: Rect): void;
  visible(): boolean;
  setVisible(visible: boolean): void;

  focus(): void;
  isFocused(): boolean;

  /** Sends an event to the page; dropped when the page is gone. */
  send(channel: string, ...args: readonly unknown[]): void;

  /** Adds keys that are withheld from the page at once, and reported as "key". */
  declareKeys(keys: readonly DeclaredKey[]): void;
  /** Simulates a press of Tab: a "keydown" that the page may prevent, then the move of the focus, then the "keyup". */
  injectTab(options: { type: 'keyDown' | 'keyUp'; shift: boolean }): void;
  /** Runs a script in the page and returns its result. */
  run<Result>(script: string): Promise<Result>;

  userAgent(): string;
  /** The zoom factor of the page; 1 is normal. */
  zoom(): number;
  setZoom(factor: number): void;
  /** Opens the developer tools in a window of their own. */
  openDevTools(): void;
  closeDevTools(): void;
  isDevToolsOpen(): boolean;
  destroy(): void;
}
