// @vitest-environment jsdom
import { expect, test } from 'vitest';
import type { Tool } from '#common';
import { idsOf } from './menu-containers.ts';
import { layoutOf, validateMenuLayout, withLayout } from './menu-layout-document.ts';
import { followLayout, type MenuOrder, noOrder, type ToolSet } from './menu-order.ts';

/** Returns a set of tools. Those in capitals start in the Apps popup. */
function toolSet(text: string): ToolSet {
  const ids = [...text] as Tool[];
  return { tools: ids.map((id) => ({ id })), appsMenuTools: new Set(ids.filter((id) => /[A-Z]/.test(id))) };
}

function saved(text: string) {
  const [menuBar = '', appsMenu = ''] = text.split('|');
  return { menuBarToolIds: [...menuBar], appsMenuToolIds: [...appsMenu], appsMenuPosition: '' };
}

function text({ order }: MenuOrder): string {
  return `${idsOf(order.menuBar).join('')}|${idsOf(order.appsMenu).join('')}`;
}

test.each([
  ['nothing stored: each tool where it starts, also past the limit', 'abcdefgXY', undefined, 'abcdefg|XY'],
  ['the stored order', 'abcXY', 'cX|Yab', 'cX|Yab'],
  ['a tool that is gone is dropped', 'abcXY', 'cqa|XbY', 'ca|XbY'],
  ['a tool named twice keeps its first place', 'abcXY', 'cac|XaYb', 'ca|XYb'],
  ['new tools go where they start', 'abcXY', 'a|X', 'abc|XY'],
  ['a full bar sends new ones to the popup', 'abcdefghX', 'abcde|X', 'abcdef|Xgh'],
  ['without any popup the bar takes them all', 'abcdefgh', 'abcdef|', 'abcdefgh|'],
  ['more than the limit loads as it was stored', 'abcdefgX', 'abcdefg|X', 'abcdefg|X'],
])('%s', (_, tools, layout, expected) =>
  expect(text(followLayout(noOrder, layout === undefined ? undefined : saved(layout), toolSet(tools)))).toBe(expected),
);

test('a rearrangement outlives a change of the tools, and another layout replaces it', () => {
  const layout = saved('ab|X');
  const first = followLayout(noOrder, layout, toolSet('abX'));
  expect(followLayout(first, layout, toolSet('abX'))).toBe(first);
  const moved: MenuOrder = { ...first, order: { menuBar: first.order.appsMenu, appsMenu: first.order.menuBar } };
  expect(text(followLayout(moved, layout, toolSet('abcX')))).toBe('Xc|ab');
  expect(text(followLayout(moved, saved('b|aX'), toolSet('abX')))).toBe('b|aX');
  expect(text(followLayout(moved, undefined, toolSet('')))).toBe('|');
});

test('an entry counts only where it can be used, and other entries are carried along', () => {
  expect(validateMenuLayout({ menuBarToolIds: ['a', 1], appsMenuToolIds: [], appsMenuPosition: 3 })).toEqual(
    saved('a|'),
  );
  expect(validateMenuLayout({ menuBarToolIds: ['a'] })).toBeUndefined();
  const document = { version: 2, layouts: { ada: 'kept' } };
  expect(withLayout(document, 'ben', saved('a|'))).toEqual({ version: 2, layouts: { ada: 'kept', ben: saved('a|') } });
  expect(layoutOf(document, 'constructor')).toBeUndefined();
});
