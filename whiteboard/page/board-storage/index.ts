export { Boards, type BoardsQuestions, type BoardsState } from './boards.ts';
export type { ListedBoard } from './cloud-boards.ts';
export type { ShownBoard } from './shared-boards.ts';
