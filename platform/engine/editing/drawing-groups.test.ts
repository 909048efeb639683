import { expect, test } from 'vitest';
import type { Box } from '../boxes.ts';
import { BoardDocument } from '../document/document.ts';
import { ObservableValues } from '../observable-values.ts';
import type { ObjectRecord, StrokeRecord } from '../records/index.ts';
import { defaultSettings } from '../settings.ts';
import { DrawingGroups } from './drawing-groups.ts';
import { linesOf, snap } from './snapping.ts';

const box = (left: number, top = 0, size = 20): Box => ({ left, top, right: left + size, bottom: top + size });

/** Draws lines of 100 ms, each at a time and a position. Returns which drawing each belongs to. */
function draw(lines: readonly (readonly [time: number, left: number, lineType?: number])[], settings = {}): number[] {
  const document = new BoardDocument('ada', () => {});
  const groups = new DrawingGroups(document, new ObservableValues({ ...defaultSettings, ...settings }, () => {}));
  for (const [at, [time, left, lineType = 2]] of lines.entries()) {
    const samples = [0, 0, 0, -1, 9, 9, 100, -1];
    const line = {
      kind: 'stroke',
      id: `${at}`,
      slide: 'slide',
      order: at,
      samples,
      lineType,
    } as unknown as StrokeRecord;
    document.run(groups.put(line, box(left), time));
  }
  const names: (string | undefined)[] = [];
  return lines.map((_, at) => {
    const { group } = document.record(`${at}`) as ObjectRecord;
    if (group !== undefined && !names.includes(group)) names.push(group);
    return names.indexOf(group) + 1;
  });
}

test.each([
  [
    'strokes drawn close together in quick succession form one group',
    [
      [0, 0],
      [500, 30],
      [1000, 60],
    ],
    {},
    [1, 1, 1],
  ],
  [
    'a stroke after a pause begins a new group',
    [
      [0, 0],
      [2000, 30],
      [2500, 60],
    ],
    {},
    [0, 1, 1],
  ],
  [
    'strokes far apart aren’t grouped',
    [
      [0, 0],
      [500, 200],
    ],
    {},
    [0, 0],
  ],
  [
    'strokes of different tools aren’t grouped',
    [
      [0, 0, 2],
      [500, 30, 4],
    ],
    {},
    [0, 0],
  ],
  [
    'strokes of different tools are grouped if the setting allows it',
    [
      [0, 0, 2],
      [500, 30, 4],
    ],
    { experimental_allowMixingDrawingTypes: true },
    [1, 1],
  ],
  [
    'strokes aren’t grouped if grouping is turned off',
    [
      [0, 0],
      [500, 30],
    ],
    { autoGroupDrawings: false },
    [0, 0],
  ],
] as const)('%s', (_, lines, settings, expected) => {
  expect(draw(lines, settings)).toEqual(expected);
});

test.each([
  ['an edge snaps to a nearby edge', box(103, 300), 1, { x: -3, y: 0 }],
  ['the middle of an object snaps to the middle of another', box(94, 43, 40), 1, { x: -4, y: -3 }],
  ['a distant object doesn’t snap', box(200, 300), 1, { x: 0, y: 0 }],
  ['at a higher zoom, the snapping distance on the board is shorter', box(103, 300), 4, { x: 0, y: 0 }],
])('%s', (_, moving, zoom, expected) => {
  expect(snap(moving, linesOf([box(100, 50)]), zoom)).toEqual(expected);
});
