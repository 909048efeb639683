import { type ArgumentHolder, getArgument, WindowArgument } from '#common';
import { Locale, presentCodes } from '../languages.ts';

/** Returns the first of the user's preferred languages that the suite has, else English. */
export function getAppLocale(): Locale {
  for (const language of getSystemLanguages()) {
    const locale = parseStringLocale(language);
    if (locale) return presentCodes[locale] ?? locale;
  }
  return Locale.ENGLISH;
}

/** Returns the languages that the main process has passed to the page, followed by the browser's own. */
export function getSystemLanguages(): string[] {
  const passed = getArgument(window as ArgumentHolder, WindowArgument.PREFERRED_LANGUAGES);
  if (!passed) console.error('Preferred languages not found in arguments');
  const { languages, language } = navigator;
  return [...new Set([...(passed ? passed.split(',') : []), ...(languages ?? []), ...(language ? [language] : [])])];
}

/**
 * Returns the code itself if it is known, else the tag's language without its region: "pt-BR" gives "pt", and "arn-CL"
 * undefined.
 */
export function parseStringLocale(tag: string): Locale | undefined {
  if (isLocale(tag)) return tag;
  const language = tag.split('-', 1)[0]!.toLowerCase();
  return isLocale(language) ? language : undefined;
}

const locales: ReadonlySet<string> = new Set(Object.values(Locale));

function isLocale(text: string): text is Locale {
  return locales.has(text);
}
