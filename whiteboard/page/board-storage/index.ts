export { Boards, type BoardsQuestions } from './boards.ts';
export type { BoardsState } from './boards-state.ts';
export type { ListedBoard } from './cloud-boards.ts';
export type { ShownBoard } from './shared-boards.ts';
