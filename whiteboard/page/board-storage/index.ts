export { Boards, type BoardsQuestions, type BoardsState } from './boards.ts';
export type { ListedBoard } from './cloud-boards.ts';
export type { SaveState } from './save-report.ts';
export type { SharedBoards, ShownBoard } from './shared-boards.ts';
