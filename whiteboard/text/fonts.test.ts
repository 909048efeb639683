import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { FontFile } from '#platform/engine/text';
import { loadFontByName } from './fonts.ts';

/** In tests, style sheets are empty, so the files of a font are listed here. */
vi.mock('./font-table.ts', async (importActual) => {
  const { addressesOf } = await importActual<typeof import('./font-table.ts')>();
  const file = (name: string, unicodeRange: string) => ({ name, unicodeRange, url: unicodeRange, weight: '400' });
  return {
    addressesOf: async (name: string) => {
      await addressesOf(name);
      return [file(name, 'U+0000-00FF, U+0131'), file(name, 'U+6c30-6c3f')];
    },
  };
});

const added: FontFile[] = [];
const engine = {
  addFont: async (font: FontFile) => {
    added.push(font);
  },
};
const request = vi.fn<(url: string) => Promise<Response>>();

function respondWith(type: string, status = 200): void {
  request.mockImplementation(async () => new Response(new Blob(['font'], { type }), { status }));
}

beforeEach(() => {
  vi.stubGlobal('fetch', request);
  vi.spyOn(console, 'debug').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
  respondWith('font/woff2');
});

afterEach(() => {
  added.length = 0;
  request.mockReset();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

test('only font files with the needed characters are loaded, and none twice at the same time', async () => {
  await Promise.all([loadFontByName(engine, 'NotoSansJP', '水'), loadFontByName(engine, 'NotoSansJP', '水水')]);
  expect(added).toMatchObject([{ name: 'NotoSansJP', unicodeRange: 'U+6c30-6c3f' }]);
  await loadFontByName(engine, 'NotoSansJP', '水');
  expect(request).toHaveBeenCalledTimes(2);
  await loadFontByName(engine, 'NotoSansJP');
  expect(added).toHaveLength(4);
});

test.each([
  ['an unknown font name', 'Arial', () => {}, 'Font not found: Arial'],
  ['the name of a built-in property', 'constructor', () => {}, 'Font not found: constructor'],
  ['a missing font file', 'Exo', () => respondWith('font/woff2', 404), 'Failed to fetch font'],
  ['a file that isn’t a font', 'Exo', () => respondWith('application/octet-stream'), 'Invalid font type'],
])('%s is logged, and no font is added', async (_, name, prepare, message) => {
  prepare();
  await loadFontByName(engine, name, 'a');
  expect(console.warn).toHaveBeenCalledWith('Failed to load font', expect.any(String), new Error(message));
  expect(added).toEqual([]);
});
