import type { ValueOf } from '#common';

/** The languages of the suite's pages. A system may still report the last two by their old codes. */
export const Locale = {
  ARABIC: 'ar',
  CZECH: 'cs',
  DANISH: 'da',
  GERMAN: 'de',
  ENGLISH: 'en',
  ENGLISH_UK: 'en-GB',
  SPANISH: 'es',
  FRENCH: 'fr',
  INDONESIAN: 'id',
  ITALIAN: 'it',
  JAPANESE: 'ja',
  KAZAKH: 'kk',
  LITHUANIAN: 'lt',
  LATVIAN: 'lv',
  NORWEGIAN: 'nb',
  DUTCH: 'nl',
  POLISH: 'pl',
  PORTUGUESE: 'pt',
  ROMANIAN: 'ro',
  RUSSIAN: 'ru',
  SWEDISH: 'sv',
  THAI: 'th',
  TURKISH: 'tr',
  UKRAINIAN: 'uk',
  VIETNAMESE: 'vi',
  INDONESIAN_DEPRECATED: 'in',
  NORWEGIAN_ALT: 'no',
} as const;
export type Locale = ValueOf<typeof Locale>;

/** Where the old codes lead. */
export const presentCodes: Readonly<Partial<Record<string, Locale>>> = {
  [Locale.INDONESIAN_DEPRECATED]: Locale.INDONESIAN,
  [Locale.NORWEGIAN_ALT]: Locale.NORWEGIAN,
};

/** The languages of the desktop suite, by the codes of their files. */
export const suiteLanguages: readonly string[] = Object.values(Locale).filter((locale) => !(locale in presentCodes));

/** The micro-apps also run on the web and on the panel, which offer more. */
export const microAppLanguages = [...suiteLanguages, 'fi', 'hu', 'ms', 'zh-CN', 'zh-TW'];

/** What the micro-apps share has no Romanian. */
export const sharedLanguages = microAppLanguages.filter((language) => language !== Locale.ROMANIAN);
