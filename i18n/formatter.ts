import type { ReactNode } from 'react';

export interface MessageDescriptor {
  id: string;
  /** Used only when no catalog holds the id. */
  defaultMessage?: string;
}

export type Value = string | number | boolean | null | undefined;

/** Draws the part of a text between a tag pair such as `<b>` and `</b>`. */
export type PartRenderer = (children: ReactNode) => ReactNode;

/** The one way in which pages get their texts. */
export interface Formatter {
  /** A catalog code such as "ar" or "en-GB". */
  readonly locale: string;
  /** Without values the stored text comes back as it stands. */
  formatMessage(message: MessageDescriptor, values?: Readonly<Record<string, Value>>): string;
  /** With a part renderer or an element among the values, the answer is something to draw. */
  formatMessage(
    message: MessageDescriptor,
    values: Readonly<Record<string, Value | ReactNode | PartRenderer>>,
  ): ReactNode;
}
