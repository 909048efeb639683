import type { Remover } from '#common';
import type { View } from './views.ts';

/** The page that a message came from. */
export interface Sender {
  /** The view's id, which stays the same when the page reloads. */
  readonly id: number;
  readonly view: View;
  /** The kind from the view's rights; undefined while the document's address isn't one that they cover. */
  readonly kind: string | undefined;
  readonly url: string;
}

/** Named messages between pages and the main process. Messages of one page arrive in the order sent. */
export interface Channels {
  /**
   * Listens to one-way messages. A channel may have several listeners, which are called in the order in which they were
   * added.
   */
  listen(channel: string, listener: (sender: Sender, ...args: unknown[]) => void): Remover;
  /** Sets the function that replies to a channel's calls. There can be only one; setting a second one throws. */
  answer(channel: string, answerer: (sender: Sender, ...args: unknown[]) => unknown): Remover;
}
