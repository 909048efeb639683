import { BoardDocument } from '../document/document.ts';
import { type BoardRecord, type Step, stepsOf } from '../records/index.ts';
import type { SavedBoard } from './project-file.ts';

/** A board that was saved at `time`, with the steps applied that were made since. */
export function withSteps(board: SavedBoard, steps: readonly Step[], time: number): SavedBoard {
  const document = new BoardDocument('', () => {});
  for (const step of [...stepsOf(board.records, time), ...steps]) document.build(step);
  const records: readonly BoardRecord[] = document.records;
  return { ...board, records };
}
