import { expect, test } from 'vitest';
import type { Level } from '#platform/shell';
import { type Stacked, stackOrder } from './stack-order.ts';

const normal: Level = { name: 'normal', relative: 0 };
const floating = (relative: number): Level => ({ name: 'floating', relative });

function window(id: number, level = normal, parentId?: number): Stacked {
  return { id, level, parentId };
}

test.each([
  ['the last raised is on top', [window(2), window(1)], [2, 1]],
  ['the level matters more than the order of raising', [window(1, floating(0)), window(2)], [2, 1]],
  ['the relative level decides within a level', [window(1, floating(90)), window(2, floating(86))], [2, 1]],
  [
    'any screen saver level is above any floating one',
    [window(1, { name: 'screen-saver', relative: 0 }), window(2, floating(500))],
    [2, 1],
  ],
  ['a child lies above its raised parent', [window(2, normal, 1), window(3), window(1)], [3, 1, 2]],
  ['raising a child raises its parent with it', [window(1), window(3), window(2, normal, 1)], [3, 1, 2]],
  ['a child may float on its own', [window(1), window(2, floating(1), 1), window(3)], [1, 3, 2]],
  [
    'a child of a floating parent floats too',
    [window(1, floating(1)), window(2, normal, 1), window(3, floating(0))],
    [3, 1, 2],
  ],
])('%s', (_, raised, expected) => {
  expect(stackOrder(raised).map(({ id }) => id)).toEqual(expected);
});
