import { type Board, board } from './board.ts';
import { type BoardState, useBoardState } from './board-state.ts';

/** The board, and the part of the state that a component shows. */
export function useBoard<Part>(select: (state: BoardState) => Part): { board: Board; state: Part } {
  return { board, state: useBoardState(select) };
}
