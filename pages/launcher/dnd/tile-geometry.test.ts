import { expect, test } from 'vitest';
import { appendZone, appendZoneRect, columnsFor, insertionIndex } from './tile-geometry.ts';

test('the popup has up to four columns', () => {
  expect([0, 1, 2, 3, 4, 5, 8, 9].map(columnsFor)).toEqual([1, 1, 2, 3, 4, 4, 4, 4]);
});

test.each([
  ['after six tools, the drop area is half of the second row', 6, true, { x: 196, y: 98, width: 186, height: 88 }],
  [
    'after four tools, the drop area for a tool from the bar is a new row',
    4,
    false,
    { x: 0, y: 98, width: 382, height: 88 },
  ],
  ['while one of four tools is dragged, there is no drop area', 4, true, undefined],
  ['after a full second row, there is no drop area', 8, false, undefined],
  ['after a single row with free space, there is no drop area', 3, false, undefined],
])('%s', (_, tools, isDraggedInside, expected) =>
  expect(appendZone(tools, isDraggedInside).shown ? appendZoneRect(tools, 88) : undefined).toEqual(expected),
);

test.each([
  ["a drop left of a tile's middle inserts before the tile", { x: 90, y: 100 }, {}, 2],
  ["a drop right of a tile's middle inserts after the tile", { x: 110, y: 100 }, {}, 3],
  [
    'on a right-to-left page, a drop right of the middle inserts before the tile',
    { x: 110, y: 100 },
    { isRtl: true },
    2,
  ],
  ['a drop on the row below inserts after the tile', { x: 90, y: 150 }, {}, 3],
  ['on the bar, the height of a drop is ignored', { x: 90, y: 150 }, { isBar: true }, 2],
  ['without a pointer position, a drop inserts before the tile', undefined, {}, 2],
])('%s', (_, pointer, place, expected) =>
  expect(
    insertionIndex(2, { centre: { x: 100, y: 100 }, height: 88 }, pointer, { isBar: false, isRtl: false, ...place }),
  ).toBe(expected),
);
