import type { ReactNode } from 'react';
import type { CatalogFamily } from './catalog-family.ts';

export interface MessageDescriptor<Id extends string = string> {
  id: Id;
  /** Used only if no catalog contains the id. */
  defaultMessage?: string;
}

export type Value = string | number | boolean | null | undefined;

/** Renders the part of a text between a tag pair such as `<b>` and `</b>`. */
export type PartRenderer = (children: ReactNode) => ReactNode;

export type Direction = 'ltr' | 'rtl';

/** Formats all texts of a page. `Id`: the ids in the English catalog. */
export interface Formatter<Id extends string = string> {
  /** The language for plurals and numbers: a catalog code such as "ar" or "en-GB". */
  readonly locale: string;
  /** Set if the page's direction differs from its language's, as with English texts for an Arabic reader. */
  readonly direction?: Direction;
  readonly formatMessage: FormatMessage<Id>;
  /** For ids that are known only at run time, and may be in no catalog. */
  readonly formatAnyMessage: FormatMessage<string>;
  /** Formats a number with the language's digits and separators. Numbers in messages always have plain digits. */
  formatNumber(value: number, options?: Intl.NumberFormatOptions): string;
  /** Formats a list, such as "a, b and c". */
  formatList(parts: readonly string[]): string;
}

export interface FormatMessage<Id extends string> {
  /** Without values, the stored text is returned unchanged. */
  (message: MessageDescriptor<Id>, values?: Readonly<Record<string, Value>>): string;
  /** If the values include a part renderer or an element, the result is a React node. */
  (message: MessageDescriptor<Id>, values: Readonly<Record<string, Value | ReactNode | PartRenderer>>): ReactNode;
}

export type MessageIdOf<Family> = Family extends CatalogFamily<infer Id> ? Id : never;
/** The type of entries in tables of a family's messages. */
export type MessageOf<Family> = MessageDescriptor<MessageIdOf<Family>>;
export type FormatterOf<Family> = Formatter<MessageIdOf<Family>>;
