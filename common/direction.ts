/**
 * Which languages are written from right to left. Each list is for different texts, so they differ and can't replace
 * one another.
 */

/** For the suite's pages, by catalog code. Arabic is their only right-to-left language. */
export const PAGE_RTL_LANGUAGES: readonly string[] = ['ar'];

/** For the component library, if the page doesn't set a direction. */
export const COMPONENT_RTL_LANGUAGES: readonly string[] = ['ar', 'he'];

/** For the system's language, which decides in which direction the arrow keys move through a window. */
export const ARROW_KEY_RTL_LANGUAGES: readonly string[] = ['ar', 'he', 'fa', 'ur'];

/** For widgets, without regions. A widget may be requested in a language that it has no texts for. */
const widgetLanguages: readonly string[] = ['ar', 'dv', 'fa', 'he', 'iw', 'ps', 'sd', 'ug', 'ur', 'yi'];

/** `locale`: a catalog code. Returns false for a tag with a region. */
export function isLocaleRTL(locale: string): boolean {
  return PAGE_RTL_LANGUAGES.includes(locale);
}

/** `locale`: any language tag that a widget may be requested in. */
export function isRightToLeftLocale(locale: string): boolean {
  return widgetLanguages.includes(locale.split('-', 1)[0]!.toLowerCase());
}

/** Sets the text direction of the page's document. Does nothing without a document. */
export function setDocumentDir(dir: 'ltr' | 'rtl' | 'auto'): void {
  const { document } = globalThis as { document?: { dir: string } };
  if (document) document.dir = dir;
}
