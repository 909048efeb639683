export { Boards, type BoardsState, type ListedBoard, type SaveState } from './boards.ts';
export type { SaveQuestions } from './host-autosave.ts';
