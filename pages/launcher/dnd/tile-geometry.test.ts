import { expect, test } from 'vitest';
import { appendZone, appendZoneRect, columnsFor, insertionIndex } from './tile-geometry.ts';

test('the popup has up to four columns', () => {
  expect([0, 1, 2, 3, 4, 5, 8, 9].map(columnsFor)).toEqual([1, 1, 2, 3, 4, 4, 4, 4]);
});

test.each([
  ['six tools leave half of the second row', 6, true, { x: 196, y: 98, width: 186, height: 88 }],
  ['four tools and one from the bar: a row below', 4, false, { x: 0, y: 98, width: 382, height: 88 }],
  ['four tools, one of them dragged', 4, true, undefined],
  ['a full second row', 8, false, undefined],
  ['a single row that is not full', 3, false, undefined],
])('%s', (_, tools, isDraggedInside, expected) =>
  expect(appendZone(tools, isDraggedInside).shown ? appendZoneRect(tools, 88) : undefined).toEqual(expected),
);

test.each([
  ['left of the middle: before it', { x: 90, y: 100 }, {}, 2],
  ['right of the middle: behind it', { x: 110, y: 100 }, {}, 3],
  ['from right to left the other way round', { x: 110, y: 100 }, { isRtl: true }, 2],
  ['on the row below: behind it', { x: 90, y: 150 }, {}, 3],
  ['on the bar the height says nothing', { x: 90, y: 150 }, { isBar: true }, 2],
  ['without a pointer: before it', undefined, {}, 2],
])('%s', (_, pointer, place, expected) =>
  expect(
    insertionIndex(2, { centre: { x: 100, y: 100 }, height: 88 }, pointer, { isBar: false, isRtl: false, ...place }),
  ).toBe(expected),
);
