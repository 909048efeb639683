import { expect, test } from 'vitest';
import { linesOf, meetings, snap } from './snapping.ts';

test('an object that has snapped to another reports the edge where they line up', () => {
  const lines = linesOf([{ left: 100, top: 100, right: 200, bottom: 160 }]);
  const box = { left: 103, top: 300, right: 143, bottom: 320 };
  expect(meetings(box, lines)).toEqual({ x: [], y: [] });
  const { x, y } = snap(box, lines, 1);
  expect([x, y]).toEqual([-3, 0]);
  expect(meetings({ ...box, left: box.left + x, right: box.right + x }, lines)).toEqual({ x: [100], y: [] });
});
