import { expect, test } from 'vitest';
import { selectedByKey } from './scale-keys.ts';

test.each([
  ['ArrowRight', -1, 0],
  ['ArrowRight', 0, 1],
  ['ArrowUp', 2, undefined],
  ['ArrowLeft', 0, undefined],
  ['ArrowLeft', -1, undefined],
  ['Down', 2, 1],
  ['Home', 0, 0],
  ['End', 2, 2],
  ['Enter', 1, undefined],
  [' ', 1, undefined],
])('the key %s at index %i of 3 options selects %s', (key, current, selected) => {
  expect(selectedByKey(key, current, 3)).toBe(selected);
});

test('keys select nothing on an empty scale', () => {
  expect(selectedByKey('Home', -1, 0)).toBeUndefined();
  expect(selectedByKey('End', -1, 0)).toBeUndefined();
});
