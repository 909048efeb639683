import type { ReactNode } from 'react';
import type { CatalogFamily } from './catalog-family.ts';

export interface MessageDescriptor<Id extends string = string> {
  id: Id;
  /** Used only when no catalog holds the id. */
  defaultMessage?: string;
}

export type Value = string | number | boolean | null | undefined;

/** Draws the part of a text between a tag pair such as `<b>` and `</b>`. */
export type PartRenderer = (children: ReactNode) => ReactNode;

export type Direction = 'ltr' | 'rtl';

/** The one way in which pages get their texts. `Id`: the ids that the English catalog holds. */
export interface Formatter<Id extends string = string> {
  /** The language of plurals and numbers: a catalog code such as "ar" or "en-GB". */
  readonly locale: string;
  /** Where the page doesn't run as its language does: English texts for a reader of Arabic. */
  readonly direction?: Direction;
  readonly formatMessage: FormatMessage<Id>;
  /** For an id that is only known at run time, and may be in no catalog. */
  readonly formatAnyMessage: FormatMessage<string>;
  /** With the digits and separators of the language. Numbers in messages are plain digits. */
  formatNumber(value: number, options?: Intl.NumberFormatOptions): string;
  /** "a, b and c" */
  formatList(parts: readonly string[]): string;
}

export interface FormatMessage<Id extends string> {
  /** Without values the stored text comes back as it stands. */
  (message: MessageDescriptor<Id>, values?: Readonly<Record<string, Value>>): string;
  /** With a part renderer or an element among the values, the answer is something to draw. */
  (message: MessageDescriptor<Id>, values: Readonly<Record<string, Value | ReactNode | PartRenderer>>): ReactNode;
}

export type MessageIdOf<Family> = Family extends CatalogFamily<infer Id> ? Id : never;
/** For tables of a family's messages. */
export type MessageOf<Family> = MessageDescriptor<MessageIdOf<Family>>;
export type FormatterOf<Family> = Formatter<MessageIdOf<Family>>;
