export { Boards, type BoardsQuestions } from './boards.ts';
export type { BoardsState } from './boards-state.ts';
export type { ListedBoard } from './cloud-boards.ts';
export type { SaveState } from './save-report.ts';
export type { SharedBoards, ShownBoard } from './shared-boards.ts';
