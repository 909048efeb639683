/**
 * Which languages run from right to left. Each of these answers for texts of its own, so they differ: none may stand in
 * for another.
 */

/** The suite's pages, by the code of their catalog. Arabic is the only one that they are written in. */
export const PAGE_RTL_LANGUAGES: readonly string[] = ['ar'];

/** The component library, where a page has said nothing else. */
export const COMPONENT_RTL_LANGUAGES: readonly string[] = ['ar', 'he'];

/** The system's language, by which the arrow keys lead through a window. */
export const ARROW_KEY_RTL_LANGUAGES: readonly string[] = ['ar', 'he', 'fa', 'ur'];

/** A widget's, with or without a region: it may be asked for a language that it has no texts in. */
const widgetLanguages: readonly string[] = ['ar', 'dv', 'fa', 'he', 'iw', 'ps', 'sd', 'ug', 'ur', 'yi'];

/** Takes a catalog code: a tag with a region is none, and gives false. */
export function isLocaleRTL(locale: string): boolean {
  return PAGE_RTL_LANGUAGES.includes(locale);
}

/** Takes any locale that a widget may be asked for. */
export function isRightToLeftLocale(locale: string): boolean {
  return widgetLanguages.includes(locale.split('-', 1)[0]!.toLowerCase());
}

/** Sets the text direction of the page's document; does nothing where there is none. */
export function setDocumentDir(dir: 'ltr' | 'rtl' | 'auto'): void {
  const { document } = globalThis as { document?: { dir: string } };
  if (document) document.dir = dir;
}
