export { Boards, type BoardsState, type KeepingState, type ListedBoard } from './boards.ts';
export type { KeepingQuestions } from './file-keeper.ts';
