import type { ListedBoard } from './cloud-boards.ts';
import type { KeptBoard } from './journal.ts';
import { includesVersion, type Version } from './version.ts';

interface Moment {
  /** Whether the page has just been opened, and nothing was done on the board yet. */
  readonly isOpening: boolean;
  /** Whether the teacher has just come back to the page. */
  readonly hasReturned: boolean;
  /** The version of a newer state from which she has gone back to this board. */
  readonly declined: Version;
}

export interface NewerBoards {
  /**
   * A newer state of the open board: one from another computer, or the one from which the teacher has gone back. Without
   * such a state, a board from another computer that was changed later.
   */
  readonly offered: ListedBoard | undefined;
  /** The board that should open by itself. */
  readonly wanted: ListedBoard | undefined;
}

/** Finds what the teacher has done elsewhere since the open board was changed. `boards` has the newest first. */
export function findNewer(open: KeptBoard, boards: readonly ListedBoard[], moment: Moment): NewerBoards {
  const { isOpening, hasReturned, declined } = moment;
  const others = boards.filter(({ computer }) => computer);
  const isNext = ({ version }: ListedBoard) => includesVersion(version, open.version);
  const next = others.find(isNext);
  const left = boards.find(
    (board) => board.id !== open.id && isNext(board) && includesVersion(declined, board.version),
  );
  const offered = next ?? left ?? others.find(({ changedAt }) => changedAt > open.changedAt);

  let wanted: ListedBoard | undefined;
  if (open.isEmpty) wanted = isOpening ? others[0] : undefined;
  else if (isOpening) wanted = next;
  // Another window of this browser may already have opened the newer state, which is then one of this computer's.
  else if (hasReturned) wanted = boards.find((board) => board.id !== open.id && isNext(board));
  return { offered, wanted: wanted && includesVersion(declined, wanted.version) ? undefined : wanted };
}
