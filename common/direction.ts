/** Sets the text direction of the page's document; does nothing where there is none. */
export function setDocumentDir(dir: 'ltr' | 'rtl' | 'auto'): void {
  const { document } = globalThis as { document?: { dir: string } };
  if (document) document.dir = dir;
}

/** Takes a catalog code: a tag with a region is none, and gives false. */
export function isLocaleRTL(locale: string): boolean {
  return locale === 'ar';
}
