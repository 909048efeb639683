import type { Remover } from '#common';
import type { View } from './views.ts';

/** The page that a message came from. */
export interface Sender {
  /** The view's identity, the same over reloads. */
  readonly id: number;
  readonly view: View;
  /** The kind that the view's creator gave, while the document's address is one that the kind holds for. */
  readonly kind: string | undefined;
  readonly url: string;
}

/** Named messages between pages and the main process. Messages of one page arrive in the order sent. */
export interface Channels {
  /** Listens to one-way messages; a channel may have several listeners, called in the order in which they came. */
  listen(channel: string, listener: (sender: Sender, ...args: unknown[]) => void): Remover;
  /** Answers the calls of a channel: one answerer at a time, a second one is an error. */
  answer(channel: string, answerer: (sender: Sender, ...args: unknown[]) => unknown): Remover;
}
