import { isRightToLeftLocale } from '#common';
import { type Direction, getCatalogCode } from '#i18n';
import { whiteboardMessages } from '#i18n/whiteboard';

export interface Language {
  locale: string;
  direction: Direction;
}

/**
 * The first of the teacher's languages that the page supports. The suite puts its own language into the page's address.
 */
export function findLanguage(): Language {
  const asked = new URLSearchParams(location.search).get('lang');
  const codes = [...(asked ? [asked] : []), ...navigator.languages].map((tag) => getCatalogCode(tag).split('-')[0]!);
  const locale = codes.find((code) => whiteboardMessages.languages.includes(code)) ?? 'en';
  return { locale, direction: isRightToLeftLocale(locale) ? 'rtl' : 'ltr' };
}
