import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { BUILT_IN_WIDGET_TYPES, composeWidgetEntry, dice, resolveWidgetEntry } from '#common';

const warnings: string[] = [];
beforeEach(() => {
  warnings.length = 0;
  vi.spyOn(console, 'warn').mockImplementation((text) => warnings.push(text));
});
afterEach(() => vi.restoreAllMocks());

test.each([
  ['without changes, the page of the manifest is used', {}, 'widgets/dice/index.html'],
  ['a query record is encoded', { entryQuery: { a: 'x y&z' } }, 'widgets/dice/index.html?a=x%20y%26z'],
  ['a hash replaces the old hash', { entry: 'index.html?a=1#/x', entryHash: '#/y' }, 'widgets/dice/index.html?a=1#/y'],
  [
    'a query is added to the old query',
    { entry: 'index.html?a=1#/x', entryQuery: '?b=2' },
    'widgets/dice/index.html?a=1&b=2#/x',
  ],
  [
    'an empty hash removes the old hash',
    { entry: 'a.html#/x', entryQuery: 'b=2', entryHash: '' },
    'widgets/dice/a.html?b=2',
  ],
  ['an absolute path is kept', { entry: '/index.html' }, '/index.html'],
  ['a URL is kept', { entry: 'https://a.example/b' }, 'https://a.example/b'],
])('%s', (_, overrides, entry) => {
  expect(composeWidgetEntry(dice, overrides).entry).toBe(entry);
  expect(warnings).toEqual([]);
});

test.each([
  [{ entry: '' }, 'widgets/dice', 'is an empty string'],
  [
    { entry: 'widgets/dice/page.html' },
    'widgets/dice/widgets/dice/page.html',
    'Pass the folder-relative page instead ("page.html")',
  ],
  [{ entryQuery: 'a=1#b' }, 'widgets/dice/index.html?a=1#b', 'entryQuery contains a "#"'],
])('%o logs a warning, and the widget still gets a page', (overrides, entry, warning) => {
  expect(composeWidgetEntry(dice, overrides).entry).toBe(entry);
  expect(warnings).toEqual([expect.stringContaining(warning)]);
});

test.each(BUILT_IN_WIDGET_TYPES)('$name has the page and the icon that its entry names', ({ entry, icon }) => {
  const files = [entry, icon.replace(/[^/]+$/, 'public/$&')];
  const missing = files.filter((path) => !existsSync(join(import.meta.dirname, '..', path)));
  expect(missing).toEqual([]);
});

test('the built-in widgets have the expected limits and capabilities', () => {
  const limits = BUILT_IN_WIDGET_TYPES.map(({ type, maximumInstances, capabilities }) => [
    type,
    maximumInstances,
    capabilities,
  ]);
  expect(limits).toEqual(
    expect.arrayContaining([
      ['coin-counter', 2, ['synced-store.persist']],
      ['dice', 2, ['synced-store.persist']],
      ['spotlight', 1, ['synced-store.persist']],
      ['revealer', 1, ['synced-store.persist']],
    ]),
  );
  expect(BUILT_IN_WIDGET_TYPES.every((entry) => !('provenance' in entry))).toBe(true);
});

test('with an absolute base path, the path of a widget is absolute', () => {
  expect(resolveWidgetEntry('', '/widgets/', 'dice')).toBe('/widgets/dice');
});
