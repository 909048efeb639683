export const DEFAULT_LOCALE = 'en-US';

const aliases = new Map([
  ['en-uk', 'en-GB'],
  ['in', 'id'],
  ['no', 'nb'],
]);

/** Returns a language tag in its usual spelling, or the empty string if there is none. */
export function normalizeLocaleTag(tag: string | undefined): string {
  const parts = (tag ?? '').trim().replaceAll('_', '-').split('-').filter(Boolean);
  const [language = '', ...rest] = parts.map((part, index) => {
    if (index > 0 && part.length === 4) return part[0]!.toUpperCase() + part.slice(1).toLowerCase();
    return index > 0 && (part.length === 2 || part.length === 3) ? part.toUpperCase() : part.toLowerCase();
  });
  const joined = [language, ...rest].join('-');
  return aliases.get(joined.toLowerCase()) ?? [aliases.get(language) ?? language, ...rest].join('-');
}
