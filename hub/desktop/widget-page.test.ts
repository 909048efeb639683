/*
 * Checks which address and referrer a widget's page gets, and with which message the search fails.
 * Absolute addresses come back unchanged, with a referrer for web pages only.
 */
import { expect, test } from 'vitest';
import type { WidgetInstance } from '#hub';
import { findWidgetPage } from './widget-page.ts';

/**
 * Each case names just the fields it is about; a field given there replaces the default.
 */
const find = (widget: Partial<WidgetInstance>) =>
  findWidgetPage({ type: 'dice', entry: 'index.html', ...widget } as WidgetInstance);

const web = 'https://dice.example/index.html';

test.each<[string, Partial<WidgetInstance>, unknown[]]>([
  ['a file', { frameUrl: 'file:///dice/index.html?a=1#/x' }, ['file:///dice/index.html?a=1#/x']],
  ['the web', { frameUrl: web }, [web, { referrer: 'https://dice.quilvane.example/' }]],
  ['a host on the web', { frameUrl: web, host: 'table' }, [web, { referrer: 'https://table.quilvane.example/' }]],
])('the page URL and referrer of a widget from %s', (_, widget, expected) => {
  expect(find(widget)).toEqual(expected);
});

test.each<[Partial<WidgetInstance>, string]>([
  [{}, 'Widget URL is not defined'],
  [{ frameUrl: 'index.html' }, 'Widget "dice" has a relative frame URL ("index.html") and no host package'],
  [{ frameUrl: 'table/index.html', host: 'table' }, 'Failed to locate widget table: Error: Cannot find module'],
])('no page is found for the widget %o', (widget, reason) => {
  // A string given to `toThrow` matches part of the message, so the expected texts may stop early.
  expect(() => find(widget)).toThrow(reason);
});
