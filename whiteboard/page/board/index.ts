export * from './board.ts';
export * from './board-state.ts';
export { UnsavedBoardError } from './room-session.ts';
export * from './use-board.ts';
