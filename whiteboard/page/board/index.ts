export * from './board.ts';
export * from './board-state.ts';
export * from './covered-edges.ts';
export { UnsavedBoardError } from './room-session.ts';
export * from './use-board.ts';
