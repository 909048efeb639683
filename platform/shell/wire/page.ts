import type { DeclaredKey, KeyInput } from '#platform/shell';

/**
 * What a view's frame is named, as JSON: enough to build the bridge before the page's first script. Frames inside the
 * page have other names, and so no bridge of their own.
 */
export interface ViewName {
  tessaro: 'view';
  id: number;
  /** Opens this view's socket, and no other's. */
  ticket: string;
  platform: 'win32' | 'darwin' | 'linux';
  processId: number;
  /** The program first. */
  args: readonly string[];
  keys: readonly DeclaredKey[];
  /** Whether the document may use channels at all is decided by the main process for every message. */
  bridge: boolean;
}

/**
 * A page and the main process, over the page's own socket. Arguments are JSON; byte arrays travel as
 * `{ "$bytes": "<Base64>" }`, and `undefined` as `{ "$none": true }`.
 */
export type ToPage =
  | { type: 'event'; channel: string; args: readonly unknown[] }
  | { type: 'answer'; call: number; value: unknown }
  | { type: 'refusal'; call: number; name: string; message: string }
  | { type: 'keys'; keys: readonly DeclaredKey[] }
  | { type: 'tab'; step: 'keyDown' | 'keyUp'; shift: boolean }
  | { type: 'run'; id: number; script: string };

export type FromPage =
  | { type: 'started'; url: string; title: string }
  | { type: 'loaded'; url: string; title: string }
  | { type: 'url'; url: string }
  | { type: 'title'; title: string }
  | { type: 'send'; channel: string; args: readonly unknown[] }
  | { type: 'call'; call: number; channel: string; args: readonly unknown[] }
  | { type: 'key'; input: KeyInput }
  | { type: 'window-open'; url: string; name: string }
  | { type: 'press' }
  | { type: 'focus'; focused: boolean }
  | { type: 'log'; level: string; text: string }
  | { type: 'ran'; id: number; value?: unknown; error?: string };
