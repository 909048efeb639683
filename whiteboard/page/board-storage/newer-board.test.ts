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
    'the next state of the open board opens at the start, not the newest board',
    open,
    [seas, next],
    opening,
    next,
    next,
  ],
  ['so it does when the teacher comes back, even if its clock is behind', open, [seas, next], returned, next, next],
  ['while she works it is only offered', open, [seas, next], {}, next, undefined],
  ['another board is only offered', open, [seas, open, older], opening, seas, undefined],
  ['an older board isn’t offered', open, [open, older], returned, undefined, undefined],
  ['an empty board gives way to the newest at the start', empty, [seas, older], opening, seas, seas],
  ['an empty board stays when she comes back', empty, [seas, older], returned, seas, undefined],
  ['a second window follows the first', open, [ownNext, open], returned, undefined, ownNext],
  [
    'a state from which she has gone back doesn’t open again',
    open,
    [ownNext, open],
    { ...returned, declined: ownNext.version },
    undefined,
    undefined,
  ],
  ['but what is added to it does', open, [next], { ...returned, declined: { open: 3, next: 1 } }, next, next],
])('%s', (_, shown, boards, moment, offered, wanted) => {
  const found = findNewer(shown, boards, { isOpening: false, hasReturned: false, declined: {}, ...moment });
  expect(found).toEqual({ offered, wanted });
});
