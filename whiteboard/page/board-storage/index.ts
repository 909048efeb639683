export { Boards, type BoardsState, type SaveState } from './boards.ts';
export type { ListedBoard } from './cloud-boards.ts';
export type { SaveQuestions } from './host-autosave.ts';
export type { SharedBoards, ShownBoard } from './shared-boards.ts';
