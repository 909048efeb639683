import { expect, test, vi } from 'vitest';
import { catalogFamily } from '#i18n';

const english = { title: 'Wheel', spin: 'Spin {name}', blank: '', failed: 'An error has occurred' };

function family(files: Record<string, () => Promise<Record<string, string>>>) {
  return catalogFamily({ english, languages: ['en', 'de', 'pl'], files, englishOnly: ['failed'] });
}

const german = async () => ({ title: 'Glücksrad', spin: ' ', blank: '' });

test('texts missing in a language are in English, except those that only English has', async () => {
  const { texts } = family({ './de.json': german });
  expect(await texts('de')).toEqual({ title: 'Glücksrad', spin: 'Spin {name}', blank: '' });
  expect(texts('en')).toBe(english);
});

test.each([
  ['a language without texts', 'pl', 'pl'],
  ['an unsupported language', 'fr', 'en'],
  ['a code in another spelling', 'DE', 'en'],
])('English texts are returned at once for %s', (_, code, language) => {
  const { texts, languageFor } = family({ './de.json': german, './fr.json': german });
  expect(texts(code)).toBe(english);
  expect(languageFor(code)).toBe(language);
});

test('the texts of a language are loaded only once', async () => {
  const read = vi.fn(german);
  const { texts } = family({ './de.json': read });
  await texts('de');
  expect(texts('de')).toBe(texts('de'));
  expect(read).toHaveBeenCalledOnce();
});

test("if the file of a language can't be read, the texts are in English and an error is logged", async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { texts } = family({ './de.json': () => Promise.reject(new Error('gone')) });
  expect(await texts('de')).toBe(english);
  expect(log).toHaveBeenCalledOnce();
});
