import { type ArgumentHolder, getArgument, WindowArgument } from '#common';
import { Locale, presentCodes } from '../languages.ts';

/** The page's language: the first of the user's preferred languages that the suite speaks, else English. */
export function getAppLocale(): Locale {
  for (const language of getSystemLanguages()) {
    const locale = parseStringLocale(language);
    if (locale) return presentCodes[locale] ?? locale;
  }
  return Locale.ENGLISH;
}

/** What the main process passed to the page comes first, then what the web view prefers. */
export function getSystemLanguages(): string[] {
  const passed = getArgument(window as ArgumentHolder, WindowArgument.PREFERRED_LANGUAGES);
  if (!passed) console.error('Preferred languages not found in arguments');
  const { languages, language } = navigator;
  return [...new Set([...(passed ? passed.split(',') : []), ...(languages ?? []), ...(language ? [language] : [])])];
}

/** A code as it stands, else the tag's language without its region: "pt-BR" gives "pt", "arn-CL" nothing. */
export function parseStringLocale(tag: string): Locale | undefined {
  if (isLocale(tag)) return tag;
  const language = tag.split('-', 1)[0]!.toLowerCase();
  return isLocale(language) ? language : undefined;
}

const locales: ReadonlySet<string> = new Set(Object.values(Locale));

function isLocale(text: string): text is Locale {
  return locales.has(text);
}
