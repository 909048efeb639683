/**
 * Returns the catalog code for a language tag, for apps with Chinese catalogs. For Chinese, the script decides, or else
 * the region. `regional`: tags that keep their region because there is a catalog for it.
 */
export function getCatalogCode(tag: string, regional: readonly string[] = []): string {
  const subtags = tag.toLowerCase().split('-');
  if (subtags[0] === 'zh') return isTraditional(subtags) ? 'zh-TW' : 'zh-CN';
  if (tag.toLowerCase() === 'en-gb') return 'en-GB';
  return regional.includes(tag) ? tag : subtags[0]!;
}

/** Returns the catalog code of the browser's preferred language. */
export function getBrowserLanguage(regional?: readonly string[]): string {
  return getCatalogCode(globalThis.navigator?.language || 'en', regional);
}

function isTraditional(subtags: string[]): boolean {
  if (subtags.includes('hans')) return false;
  return ['hant', 'tw', 'hk', 'mo'].some((subtag) => subtags.includes(subtag));
}
