import { expect, test, vi } from 'vitest';
import { catalogFamily } from '#i18n';

const english = { title: 'Wheel', spin: 'Spin {name}', blank: '', failed: 'An error has occurred' };

function family(files: Record<string, () => Promise<Record<string, string>>>) {
  return catalogFamily({ english, languages: ['en', 'de', 'pl'], files, englishOnly: ['failed'] });
}

const german = async () => ({ title: 'Glücksrad', spin: ' ', blank: '' });

test('a language has English below it, save what only English says', async () => {
  const { texts } = family({ './de.json': german });
  expect(await texts('de')).toEqual({ title: 'Glücksrad', spin: 'Spin {name}', blank: '' });
  expect(texts('en')).toBe(english);
});

test.each([
  ['no texts yet', 'pl', 'pl'],
  ['a language that the family does not speak', 'fr', 'en'],
  ['another spelling of a code', 'DE', 'en'],
])('%s: English, at once', (_, code, language) => {
  const { texts, languageFor } = family({ './de.json': german, './fr.json': german });
  expect(texts(code)).toBe(english);
  expect(languageFor(code)).toBe(language);
});

test('a language is read once', async () => {
  const read = vi.fn(german);
  const { texts } = family({ './de.json': read });
  await texts('de');
  expect(texts('de')).toBe(texts('de'));
  expect(read).toHaveBeenCalledOnce();
});

test('a file that cannot be read leaves the page in English, and the log says so', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { texts } = family({ './de.json': () => Promise.reject(new Error('gone')) });
  expect(await texts('de')).toBe(english);
  expect(log).toHaveBeenCalledOnce();
});
