export { Boards, type BoardsState, type KeepingState } from './boards.ts';
export type { KeepingQuestions } from './file-keeper.ts';
