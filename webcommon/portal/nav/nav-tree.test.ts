import { expect, test } from 'vitest';
import { findNavItem, lineLength, type NavAction, type NavItem, navAction, toggled } from './nav-tree.ts';

const item = (nodeId: string, ...childNodes: NavItem[]): NavItem => ({
  nodeId,
  label: nodeId,
  childNodes: childNodes.length > 0 ? childNodes : undefined,
});
const a11 = item('a11');
const a1 = item('a1', a11, item('a12'));
const a = item('a', a1, item('a2'));
const b = item('b', item('b1'));
const empty: NavItem = { ...item('empty'), childNodes: [] };
const top = [a, b, item('c'), empty];

test.each<[string, string[], NavItem, string[]]>([
  ['a top entry opens', [], a, ['a']],
  ['it closes the other one, whose branch stays as it was', ['a1', 'a'], b, ['b', 'a1']],
  ['a deeper one closes nothing', ['a'], a1, ['a1', 'a']],
  ['an open one closes', ['a1', 'a'], a, ['a1']],
  ['one without a branch stays as it is', ['a'], top[2]!, ['a']],
])('%s', (_, expanded, chosen, expected) => expect(toggled(expanded, chosen, top)).toEqual(expected));

test.each<[string, NavItem, number, string[], number]>([
  ['closed', a, 0, ['a1'], 0],
  ['two rows', a, 0, ['a'], 79.5],
  ['two rows, of which one is open', a, 0, ['a', 'a1'], 167.5],
  ['a deeper entry', a1, 1, ['a', 'a1'], 76],
  ['an empty branch', empty, 0, ['empty'], 0],
])('the line of an entry: %s', (_, entry, depth, expanded, length) => {
  expect(lineLength(entry, depth, expanded)).toBe(length);
});

test('an entry is found at any depth, the one nearest to the top first', () => {
  const double = item('b1');
  expect(findNavItem(top, 'a11')).toBe(a11);
  expect(findNavItem([item('x', item('y', item('b1'))), item('z', double)], 'b1')).toBe(double);
  expect(findNavItem(top, 'nowhere')).toBeUndefined();
});

test.each<[key: string, on: 'row' | 'open row' | 'arrow', NavAction | undefined]>([
  ['ArrowDown', 'row', 'next'],
  ['ArrowDown', 'open row', 'enter'],
  ['ArrowRight', 'open row', 'enter'],
  ['ArrowUp', 'open row', 'previous'],
  ['Home', 'row', 'first'],
  ['Enter', 'row', 'select'],
  ['Enter', 'arrow', 'toggle'],
  [' ', 'row', 'toggle'],
  [' ', 'arrow', 'toggle'],
  ['Escape', 'row', 'leave'],
  ['x', 'row', undefined],
])('"%s" on %s: %s', (key, on, action) => {
  const pressed = { key, isOpen: on === 'open row', isOnArrow: on === 'arrow' };
  expect(navAction({ ...pressed, useArrowKeys: true })).toBe(action);
  expect(navAction({ ...pressed, useArrowKeys: false })).toBe(key === 'Escape' ? action : undefined);
});
