/*
 * Checks the pure functions of the navigation tree on one small set of entries: what opens and
 * closes, how long the connecting line gets, which entry an id finds and what a key means. The
 * tests share the constants below and never change them.
 */
import { expect, test } from 'vitest';
import { findNavItem, lineLength, type NavAction, type NavItem, navAction, toggled } from './nav-tree.ts';

/**
 * Without children the field is undefined, which marks a leaf. `empty` overrides it with a list of
 * length zero, a separate case for the functions.
 */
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
  ['a closed top-level entry opens', [], a, ['a']],
  ['opening a top-level entry closes the other one, but not the entries inside it', ['a1', 'a'], b, ['b', 'a1']],
  ['opening a nested entry closes no other', ['a'], a1, ['a1', 'a']],
  ['an open entry closes', ['a1', 'a'], a, ['a1']],
  ['an entry without children doesn’t open', ['a'], top[2]!, ['a']],
])('%s', (_, expanded, chosen, expected) => expect(toggled(expanded, chosen, top)).toEqual(expected));

// A row is 44 high, and the line starts 8.5 from the middle of a top-level row, or 12 further
// down. With a and a1 open, four rows lie below a: 4 × 44 − 8.5 = 167.5.
test.each<[string, NavItem, number, string[], number]>([
  ['a closed entry', a, 0, ['a1'], 0],
  ['two closed children', a, 0, ['a'], 79.5],
  ['two children, one of them open', a, 0, ['a', 'a1'], 167.5],
  ['a nested entry', a1, 1, ['a', 'a1'], 76],
  ['an open entry without children', empty, 0, ['empty'], 0],
])('length of the line beside the children: %s', (_, entry, depth, expanded, length) => {
  expect(lineLength(entry, depth, expanded)).toBe(length);
});

test('an entry is found at any depth, and of two with the same id the less deeply nested one', () => {
  const double = item('b1');
  expect(findNavItem(top, 'a11')).toBe(a11);
  // The first b1 lies two levels down and `double` one level, so a depth-first search would return
  // the wrong one.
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
  // Without arrow keys, Escape is the one key that still has an action.
  expect(navAction({ ...pressed, useArrowKeys: false })).toBe(key === 'Escape' ? action : undefined);
});
