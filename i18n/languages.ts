import type { ValueOf } from '#common';

/** The languages of the suite's pages. The last two are old codes that a system may still report. */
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

/** The current codes for the old ones. */
export const presentCodes: Readonly<Partial<Record<string, Locale>>> = {
  [Locale.INDONESIAN_DEPRECATED]: Locale.INDONESIAN,
  [Locale.NORWEGIAN_ALT]: Locale.NORWEGIAN,
};

/** The languages of the desktop suite, by the names of their files. */
export const suiteLanguages: readonly string[] = Object.values(Locale).filter((locale) => !(locale in presentCodes));

/** The micro-apps also run on the web and on the panel, where more languages are available. */
export const microAppLanguages = [...suiteLanguages, 'fi', 'hu', 'ms', 'zh-CN', 'zh-TW'];

/** The texts that the micro-apps share aren't translated to Romanian. */
export const sharedLanguages = microAppLanguages.filter((language) => language !== Locale.ROMANIAN);
