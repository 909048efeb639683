import { IntlMessageFormat } from 'intl-messageformat';
import { createElement, Fragment, type ReactNode } from 'react';
import type { Direction, Formatter, MessageDescriptor, PartRenderer, Value } from './formatter.ts';

// Skips a check of the browser's supported languages, which takes up to 0.2 seconds. Browsers support those of all
// catalogs.
IntlMessageFormat.resolveLocale = (locales) => new Intl.Locale([locales].flat()[0]!);

/** ICU message texts by message id. */
export type MessageCatalog = Readonly<Record<string, string>>;

/**
 * Creates a formatter that never throws: a missing value becomes an empty text, and an invalid message is shown as it
 * is stored. Both are logged once.
 */
export function createFormatter(locale: string, messages: MessageCatalog, direction?: Direction): Formatter {
  function formatMessage(message: MessageDescriptor, values?: Readonly<Record<string, Value>>): string;
  function formatMessage(message: MessageDescriptor, values: Values): ReactNode;
  function formatMessage({ id, defaultMessage }: MessageDescriptor, values?: Values): ReactNode {
    const text = Object.hasOwn(messages, id) ? messages[id]! : (defaultMessage ?? id);
    if (!values) return text;
    try {
      const { format, blanks } = parse(locale, text);
      const missing = Object.keys(blanks).filter((name) => !(name in values));
      if (missing.length > 0) logOnce(`The text "${id}" (${locale}) was asked for without ${missing.join(', ')}`);
      return join(format.formatToParts(fill(blanks, values)).map((part) => part.value));
    } catch (error) {
      logOnce(`The text "${id}" (${locale}) can't be formatted: ${error}`);
      return text;
    }
  }
  return {
    locale,
    direction,
    formatMessage,
    formatAnyMessage: formatMessage,
    formatNumber: (value, options) => new Intl.NumberFormat(locale, options).format(value),
    formatList: (parts) => new Intl.ListFormat(locale).format(parts),
  };
}

type Values = Readonly<Record<string, Value | ReactNode | PartRenderer>>;
type Parts = ReturnType<IntlMessageFormat['getAst']>;

interface ParsedText {
  format: IntlMessageFormat;
  /** Replacements for missing values, for every name in the text. */
  blanks: Values;
}

const parsedTexts = new Map<string, ParsedText>();
const logged = new Set<string>();

function parse(locale: string, text: string): ParsedText {
  const key = `${locale} ${text}`;
  let parsed = parsedTexts.get(key);
  if (!parsed) {
    const format = new IntlMessageFormat(text, locale);
    parsed = { format, blanks: blanksOf(format.getAst()) };
    parsedTexts.set(key, parsed);
  }
  return parsed;
}

function blanksOf(parts: Parts): Values {
  const blanks: Record<string, Values[string]> = {};
  for (const part of parts) {
    if (part.type === LITERAL || !('value' in part)) continue;
    blanks[part.value] = 'children' in part ? (children: ReactNode) => children : '';
    const inner = 'children' in part ? [part.children] : 'options' in part ? branchesOf(part.options) : [];
    for (const branch of inner) Object.assign(blanks, blanksOf(branch));
  }
  return blanks;
}

const LITERAL = 0;

function branchesOf(options: Record<string, { value: Parts }>): Parts[] {
  return Object.values(options).map((option) => option.value);
}

function fill(blanks: Values, values: Values) {
  return Object.fromEntries(
    Object.entries(blanks).map(([name, blank]) => {
      const value = values[name] ?? blank;
      return [name, typeof value === 'function' ? (children: ReactNode[]) => value(join(children)) : value];
    }),
  );
}

/** Returns one text if all parts are texts, else a fragment, whose parts need no keys. */
function join(parts: ReactNode[]): ReactNode {
  const shown = parts.filter((part) => typeof part !== 'boolean');
  if (shown.every((part) => typeof part === 'string')) return shown.join('');
  return shown.length === 1 ? shown[0] : createElement(Fragment, null, ...shown);
}

function logOnce(message: string): void {
  if (logged.has(message)) return;
  logged.add(message);
  console.error(message);
}
