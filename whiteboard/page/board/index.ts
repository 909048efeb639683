export * from './board.ts';
export * from './board-state.ts';
export * from './use-board.ts';
