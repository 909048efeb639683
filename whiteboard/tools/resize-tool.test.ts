import { expect, test } from 'vitest';
import { resizeCursor } from './resize-tool.ts';

test.each([
  [1, 0, 'ew-resize'],
  [1, 22.4, 'ew-resize'],
  [1, 22.5, 'nwse-resize'],
  [1, 90, 'ns-resize'],
  [1, -22.5, 'nesw-resize'],
  [1, -22.4, 'ew-resize'],
  [1, 157.5, 'ew-resize'],
  [1, -157.5, 'ew-resize'],
  [1, -112.5, 'nwse-resize'],
  [2, -90, 'ew-resize'],
  [3, 45, 'ew-resize'],
  [4, 135, 'ew-resize'],
  [0, 90, 'grab'],
  [7, 0, 'default'],
])('handle %i of a frame turned by %d degrees shows %s', (kind, rotation, cursor) => {
  expect(resizeCursor(kind, rotation)).toBe(cursor);
});
