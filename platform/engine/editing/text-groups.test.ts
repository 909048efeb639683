import { expect, test } from 'vitest';
import { BoardDocument } from '../document/document.ts';
import type { ObjectRecord, TextRecord } from '../records/index.ts';
import { move } from '../transform.ts';
import { groupText } from './text-groups.ts';

/** Adds texts of 100 by 20 at these heights, and returns which of them are in the same group. */
function write(...tops: readonly (readonly [top: number, isStickyNote?: boolean])[]) {
  const document = new BoardDocument('ada', () => {});
  for (const [order, [top, isStickyNote]] of tops.entries()) {
    const place = { slide: 'slide', order, width: 100, height: 20, transform: move(0, top) };
    const record = { kind: 'text', id: `${order}`, ...place, isStickyNote } as unknown as TextRecord;
    document.run([{ type: 'put', record }]);
    document.run(groupText(document, record));
  }
  const groups = tops.map((_, at) => (document.record(`${at}`) as ObjectRecord).group);
  return groups.map((group) => (group === undefined ? -1 : groups.indexOf(group)));
}

test.each([
  ['texts directly below one another form one group', [[0], [30], [60]], [0, 0, 0]],
  ['a distant text isn’t grouped', [[0], [300], [30]], [0, -1, 0]],
  ['a sticky note isn’t grouped', [[0], [30, true]], [-1, -1]],
] as const)('%s', (_, texts, expected) => {
  expect(write(...texts)).toEqual(expected);
});
