import { expect, test } from 'vitest';
import type { BoardDocument } from '../board/board-document.ts';
import { PreviousBoard } from './previous-board.ts';

test.each([
  ['older', { isCancelled: true, openedAgain: [] }],
  ['new', { isCancelled: false, openedAgain: ['before'] }],
])('while a new board is awaited, undo cancels it until it has opened: the %s one opens', (opened, expected) => {
  const editor = { undoOpening: () => {}, resetUndoAndRedoStack: () => {} };
  const openedAgain: string[] = [];
  const document = { project: { editor } } as unknown as BoardDocument;
  const previous = new PreviousBoard(document, async (id) => void openedAgain.push(id));
  const cancelled = previous.awaitNew('new');
  previous.set('before', opened);
  editor.undoOpening();
  expect({ isCancelled: cancelled.aborted, openedAgain }).toEqual(expected);
});
