import { expect, test } from 'vitest';
import type { ListedBoard } from './cloud-boards.ts';
import { findNewer } from './newer-board.ts';
import type { Version } from './version.ts';

const phone = { id: 'phone', name: 'Phone' };
const board = (id: string, changedAt: number, version: Version, more: Partial<ListedBoard> = {}): ListedBoard => {
  return { id, name: id, version, changedAt, isEmpty: false, files: [], ...more };
};

const open = board('open', 5, { open: 3 });
const empty = board('empty', 9, {}, { isEmpty: true });
const seas = board('seas', 8, { seas: 1 }, { computer: phone });
const next = board('next', 4, { open: 3, next: 2 }, { computer: phone });
const older = board('older', 2, { older: 1 }, { computer: phone });
const ownNext = board('own next', 7, { open: 3, next: 2 });

const opening = { isOpening: true };
const returned = { hasReturned: true };

test.each<[string, ListedBoard, ListedBoard[], object, ListedBoard | undefined, ListedBoard | undefined]>([
  [
    'at the start, a newer version of the open board opens, not the most recent board',
    open,
    [seas, next],
    opening,
    next,
    next,
  ],
  ['when the teacher returns, a newer version with a slow clock opens', open, [seas, next], returned, next, next],
  ['while the teacher works, a newer version is only offered', open, [seas, next], {}, next, undefined],
  ['at the start, another board is only offered', open, [seas, open, older], opening, seas, undefined],
  ['an older board isn’t offered', open, [open, older], returned, undefined, undefined],
  ['at the start, an empty board is replaced by the most recent one', empty, [seas, older], opening, seas, seas],
  ['when the teacher returns, an empty board stays open', empty, [seas, older], returned, seas, undefined],
  ['a second window opens the newer version from the first', open, [ownNext, open], returned, undefined, ownNext],
  [
    'a version that the teacher has rejected doesn’t open again, but is offered',
    open,
    [ownNext, open],
    { ...returned, declined: ownNext.version },
    ownNext,
    undefined,
  ],
  ['a rejected version opens if it changes', open, [next], { ...returned, declined: { open: 3, next: 1 } }, next, next],
])('%s', (_, shown, boards, moment, offered, wanted) => {
  const found = findNewer(shown, boards, { isOpening: false, hasReturned: false, declined: {}, ...moment });
  expect(found).toEqual({ offered, wanted });
});
