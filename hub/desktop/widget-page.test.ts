import { expect, test } from 'vitest';
import type { WidgetInstance } from '#hub';
import type { View } from '#platform/shell';
import { loadWidgetPage } from './widget-page.ts';

const web = 'https://dice.example/index.html';

test.each<[string, Partial<WidgetInstance>, unknown[]]>([
  ['a file', { frameUrl: 'file:///dice/index.html?a=1#/x' }, ['file:///dice/index.html?a=1#/x', {}]],
  ['the web', { frameUrl: web }, [web, { referrer: 'https://dice.quilvane.example/' }]],
  ['a host on the web', { frameUrl: web, host: 'table' }, [web, { referrer: 'https://table.quilvane.example/' }]],
])('a page from %s', async (_, widget, expected) => {
  const loaded: unknown[] = [];
  const view = { load: async (...args: unknown[]) => void loaded.push(...args) } as unknown as View;
  await loadWidgetPage(view, { type: 'dice', entry: '', ...widget } as WidgetInstance);
  expect(loaded).toEqual(expected);
});

test.each<[Partial<WidgetInstance>, string]>([
  [{}, 'Widget URL is not defined'],
  [{ frameUrl: 'index.html' }, 'Widget "dice" has a relative frame URL ("index.html") and no host package'],
  [{ frameUrl: 'table/index.html', host: 'table' }, 'Failed to locate widget table: Error: Cannot find module'],
])('%o can’t be loaded', async (widget, reason) => {
  const dice = { type: 'dice', entry: 'index.html', ...widget } as WidgetInstance;
  await expect(loadWidgetPage({} as View, dice)).rejects.toThrow(reason);
});
