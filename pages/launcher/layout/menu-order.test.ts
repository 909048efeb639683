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
  [
    'without a saved order, each tool is in its default place, even above the limit',
    'abcdefgXY',
    undefined,
    'abcdefg|XY',
  ],
  ['the saved order is used', 'abcXY', 'cX|Yab', 'cX|Yab'],
  ['a tool that no longer exists is left out', 'abcXY', 'cqa|XbY', 'ca|XbY'],
  ['a tool named twice keeps its first place', 'abcXY', 'cac|XaYb', 'ca|XYb'],
  ['new tools go to their default place', 'abcXY', 'a|X', 'abc|XY'],
  ['new tools go to the popup if the bar is full', 'abcdefghX', 'abcde|X', 'abcdef|Xgh'],
  ['without a popup, all tools are on the bar', 'abcdefgh', 'abcdef|', 'abcdefgh|'],
  ['a saved bar above the limit stays as it was saved', 'abcdefgX', 'abcdefg|X', 'abcdefg|X'],
])('%s', (_, tools, layout, expected) =>
  expect(text(followLayout(noOrder, layout === undefined ? undefined : saved(layout), toolSet(tools)))).toBe(expected),
);

test('a rearranged menu is kept when the tools change, and replaced by another saved layout', () => {
  const layout = saved('ab|X');
  const first = followLayout(noOrder, layout, toolSet('abX'));
  expect(followLayout(first, layout, toolSet('abX'))).toBe(first);
  const moved: MenuOrder = { ...first, order: { menuBar: first.order.appsMenu, appsMenu: first.order.menuBar } };
  expect(text(followLayout(moved, layout, toolSet('abcX')))).toBe('Xc|ab');
  expect(text(followLayout(moved, saved('b|aX'), toolSet('abX')))).toBe('b|aX');
  expect(text(followLayout(moved, undefined, toolSet('')))).toBe('|');
});

test('invalid parts of a saved layout are ignored, and the layouts of other users are kept', () => {
  expect(validateMenuLayout({ menuBarToolIds: ['a', 1], appsMenuToolIds: [], appsMenuPosition: 3 })).toEqual(
    saved('a|'),
  );
  expect(validateMenuLayout({ menuBarToolIds: ['a'] })).toBeUndefined();
  const document = { version: 2, layouts: { ada: 'kept' } };
  expect(withLayout(document, 'ben', saved('a|'))).toEqual({ version: 2, layouts: { ada: 'kept', ben: saved('a|') } });
  expect(layoutOf(document, 'constructor')).toBeUndefined();
});
