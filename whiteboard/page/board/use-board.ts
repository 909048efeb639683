import { isGuest } from '#common';
import { type Board, board } from './board.ts';
import { type BoardState, useBoardState } from './board-state.ts';

/** The board, and the part of the state that a component shows. */
export function useBoard<Part>(select: (state: BoardState) => Part): { board: Board; state: Part } {
  return { board, state: useBoardState(select) };
}

/**
 * Whether the user is a guest on somebody else's board, also while she is the host in place of the teacher. Guests don't
 * get the buttons that clear or remove whole slides: everybody's work would be gone with one press, and the host can't
 * undo it.
 */
export function useIsGuest(): boolean {
  return useBoardState(({ collaboration: { myClient } }) => myClient !== undefined && isGuest(myClient));
}
