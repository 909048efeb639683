import type { MessageCatalog } from '../create-formatter.ts';
import * as texts from './catalogs.ts';
import { getAppLocale, Locale, presentCodes } from './locale.ts';

const catalogs: Readonly<Partial<Record<string, MessageCatalog>>> = texts;

/** The language that a page's texts are in, which a screen reader must know. */
export function languageOfTexts(locale: Locale): Locale {
  return Object.hasOwn(catalogs, locale) ? locale : Locale.ENGLISH;
}

/** A language's own texts. Its blank ones are left out, so that laid over English they hide nothing. */
export function getLocaleMessages(locale?: string): MessageCatalog {
  const code = locale || getAppLocale();
  if (code === Locale.ENGLISH) return texts.en;
  const catalog = catalogs[presentCodes[code] ?? code] ?? texts.en;
  return Object.fromEntries(Object.entries(catalog).filter(([, text]) => text.trim() !== ''));
}
