import type { Currency } from './coin-types.ts';

/** The most likely currency for each language. The default is US dollars. */
const currencyByLocaleRules: readonly [locale: string, currency: Currency][] = [
  ['en-US', 'us'],
  ['es-ES', 'euro'],
  ['ar', 'us'],
  ['cs', 'euro'],
  ['da', 'euro'],
  ['de', 'euro'],
  ['en', 'us'],
  ['en-GB', 'uk'],
  ['es', 'euro'],
  ['fr', 'euro'],
  ['id', 'us'],
  ['it', 'euro'],
  ['ja', 'us'],
  ['kk', 'us'],
  ['lt', 'euro'],
  ['lv', 'euro'],
  ['nb', 'euro'],
  ['nl', 'euro'],
  ['pl', 'euro'],
  ['pt', 'euro'],
  ['ro', 'euro'],
  ['ru', 'us'],
  ['sv', 'euro'],
  ['th', 'us'],
  ['tr', 'euro'],
  // This is Ukrainian, not the United Kingdom.
  ['uk', 'euro'],
  ['vi', 'us'],
];

export function resolveDefaultCurrency(locale: string | undefined): Currency {
  const wanted = locale?.toLowerCase() ?? '';
  const find = (tag: string) => currencyByLocaleRules.find(([rule]) => rule.toLowerCase() === tag)?.[1];
  return find(wanted) ?? find(wanted.split('-', 1)[0]!) ?? 'us';
}
