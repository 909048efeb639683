/**
 * The catalog code of a web view's language, for apps that have Chinese catalogs. Chinese goes by the script that the
 * tag names, else by the one of its region. `regional`: tags that keep their region because a catalog bears it.
 */
export function getCatalogCode(tag: string, regional: readonly string[] = []): string {
  const subtags = tag.toLowerCase().split('-');
  if (subtags[0] === 'zh') return isTraditional(subtags) ? 'zh-TW' : 'zh-CN';
  if (tag.toLowerCase() === 'en-gb') return 'en-GB';
  return regional.includes(tag) ? tag : subtags[0]!;
}

/** The catalog code of the language that the browser prefers. */
export function getBrowserLanguage(regional?: readonly string[]): string {
  return getCatalogCode(globalThis.navigator?.language || 'en', regional);
}

function isTraditional(subtags: string[]): boolean {
  if (subtags.includes('hans')) return false;
  return ['hant', 'tw', 'hk', 'mo'].some((subtag) => subtags.includes(subtag));
}
