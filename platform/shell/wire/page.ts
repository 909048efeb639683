import type { DeclaredKey, KeyInput } from '#platform/shell';

/**
 * The name of a view's frame, as JSON: everything that the bridge needs before the page's first script. Frames inside
 * the page have other names, and so no bridge of their own.
 */
export interface ViewName {
  tessaro: 'view';
  id: number;
  /** The key for this view's socket. */
  ticket: string;
  platform: 'win32' | 'darwin' | 'linux';
  processId: number;
  /** The arguments of the page's process, the program first. */
  args: readonly string[];
  keys: readonly DeclaredKey[];
  /**
   * Whether to install the bridge. Whether the document may use channels is checked by the main process for every
   * message.
   */
  bridge: boolean;
}

/** Messages between a page and the main process, over the page's own socket. `codec.ts` encodes them. */
export type ToPage =
  | { type: 'event'; channel: string; args: readonly unknown[] }
  | { type: 'answer'; call: number; value: unknown }
  | { type: 'refusal'; call: number; name: string; message: string }
  | { type: 'keys'; keys: readonly DeclaredKey[] }
  | { type: 'tab'; step: 'keyDown' | 'keyUp'; shift: boolean }
  | { type: 'run'; id: number; script: string };

export type FromPage =
  | { type: 'started'; url: string; title: string; status?: number }
  | { type: 'loaded'; url: string; title: string }
  | { type: 'url'; url: string }
  | { type: 'title'; title: string }
  | { type: 'send'; channel: string; args: readonly unknown[] }
  | { type: 'call'; call: number; channel: string; args: readonly unknown[] }
  | { type: 'key'; input: KeyInput }
  | { type: 'window-open'; url: string; name: string }
  /** `at`: the computer's time (milliseconds). */
  | { type: 'press'; at: number }
  | { type: 'focus'; focused: boolean }
  | { type: 'log'; level: string; text: string }
  | { type: 'ran'; id: number; value?: unknown; error?: string };
