import { IntlMessageFormat } from 'intl-messageformat';
import { describe, expect, test } from 'vitest';
import type { MessageCatalog } from '#i18n';
import designEnglish from './design/en.json';
import designBritish from './design/en-GB.json';
import * as suite from './suite/catalogs.ts';
import { getLocaleMessages } from './suite/messages.ts';

const suiteCatalogs = Object.entries<MessageCatalog>(suite);

describe.each(suiteCatalogs)('the suite in %s', (code, catalog) => {
  const ids = Object.keys(catalog);

  test('holds ids of the English catalog, in its order', () => {
    expect(ids).toEqual(Object.keys(suite.en).filter((id) => id in catalog));
    expect(ids).toHaveLength({ en: 218, 'en-GB': 179 }[code] ?? 171);
    expect(catalog['language.code']).toBe(code);
  });

  test('asks for no value and no tag that English lacks', () => {
    const english: MessageCatalog = suite.en;
    expect(ids.filter((id) => namesIn(catalog[id]!).some((name) => !namesIn(english[id]!).includes(name)))).toEqual([]);
  });
});

test.each([
  ['en', 218],
  ['en-GB', 167],
  ['ar', 168],
  ['en-US', 217],
])('%s gives %i texts: only English keeps its blank one', (code, count) => {
  expect(Object.keys(getLocaleMessages(code))).toHaveLength(count);
});

test('the design system has 173 texts in both kinds of English, none blank, with the same values', () => {
  const british: MessageCatalog = designBritish;
  const ids = Object.keys(designEnglish);
  expect(ids).toHaveLength(173);
  expect(Object.keys(british)).toEqual(ids);
  for (const [id, text] of Object.entries(designEnglish)) {
    expect(text.trim(), id).not.toBe('');
    expect(namesIn(text), id).toEqual(namesIn(british[id]!));
  }
});

/** The names of a text's values and tags; throws where the text doesn't parse. */
function namesIn(text: string): string[] {
  const parts = JSON.stringify(new IntlMessageFormat(text, 'en').getAst());
  return [...parts.matchAll(/"type":[168],"value":"(\w+)"/g)].map(([, name]) => name!).sort();
}
