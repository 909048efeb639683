import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import {
  type ActionsState,
  type ClipboardState,
  type CollaborationState,
  type CursorState,
  type DocumentPreviewState,
  defaultActionsState,
  defaultClipboardState,
  defaultCollaborationState,
  defaultCursorState,
  defaultDocumentPreviewState,
  defaultEditorState,
  defaultFollowingState,
  defaultMultimediaState,
  defaultRecordingState,
  defaultRendererState,
  defaultSettingsState,
  defaultSlidesState,
  defaultTextEditorState,
  defaultToolConfigurationState,
  defaultTracksState,
  defaultVisibilityState,
  defaultVoiceChatState,
  type EditorState,
  type FollowingState,
  type MultimediaState,
  type RecordingState,
  type RendererState,
  type SettingsState,
  type SlidesState,
  type TextEditorState,
  type ToolConfigurationState,
  type TracksState,
  type VisibilityState,
  type VoiceChatState,
} from '#whiteboard';
import type { FileProblem } from '../files/incoming-files.ts';
import type { KeepingState } from './keeper.ts';

/** Everything that the page shows: what the whiteboard tells of itself, and what the page adds. */
export interface BoardState {
  /** The whiteboard takes input. */
  isReady: boolean;
  hasFailed: boolean;
  editor: EditorState;
  actions: ActionsState;
  renderer: RendererState;
  toolConfig: ToolConfigurationState;
  settings: SettingsState;
  slides: SlidesState;
  textEditor: TextEditorState;
  visibility: VisibilityState;
  cursor: CursorState;
  collaboration: CollaborationState;
  following: FollowingState;
  voiceChat: VoiceChatState;
  multimedia: MultimediaState;
  tracks: TracksState;
  recording: RecordingState;
  documentPreview: DocumentPreviewState;
  clipboard: ClipboardState;
  /** A recording has come to its limit, and nothing was done about it since. */
  isRecordingFull: boolean;
  /** Whom the teacher follows, by the client's id. */
  leader: string | undefined;
  /** The board is somebody else's. */
  isVisiting: boolean;
  keeping: KeepingState;
  /** Files that are on their way onto the board. */
  incoming: readonly { readonly id: number; readonly names: readonly string[] }[];
  /** Those that can't come. */
  fileProblems: readonly { readonly name: string; readonly reason: FileProblem }[];
  /** Why the board isn't kept. */
  problem: string | undefined;
  /** What the teacher is asked; the first one is on the screen. */
  questions: readonly BoardQuestion[];
}

export interface BoardQuestion {
  about: 'notSaved' | 'unreadable' | 'hostWanted';
  /** What went wrong, or who asks. */
  problem?: string;
  answer: (isYes: boolean) => void;
}

const first: BoardState = {
  isReady: false,
  hasFailed: false,
  editor: defaultEditorState,
  actions: defaultActionsState,
  renderer: defaultRendererState,
  toolConfig: defaultToolConfigurationState,
  settings: defaultSettingsState,
  slides: defaultSlidesState,
  textEditor: defaultTextEditorState,
  visibility: defaultVisibilityState,
  cursor: defaultCursorState,
  collaboration: defaultCollaborationState,
  following: defaultFollowingState,
  voiceChat: defaultVoiceChatState,
  multimedia: defaultMultimediaState,
  tracks: defaultTracksState,
  recording: defaultRecordingState,
  documentPreview: defaultDocumentPreviewState,
  clipboard: defaultClipboardState,
  isRecordingFull: false,
  leader: undefined,
  isVisiting: false,
  keeping: 'opening',
  incoming: [],
  fileProblems: [],
  problem: undefined,
  questions: [],
};

export type BoardStore = StoreApi<BoardState>;

export const boardStore: BoardStore = createStore(() => first);

/** A part of the state: the component is drawn again when that part is another one. */
export function useBoardState<Part>(select: (state: BoardState) => Part): Part {
  return useStore(boardStore, select);
}
