import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { Conversion } from '#platform/engine';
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
  defaultMetadataState,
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
  type MetadataState,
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
import type { BoardsState } from '../boards/index.ts';
import type { FileProblem } from '../files/incoming-files.ts';

/** Everything that the page shows: what the whiteboard tells of itself, and what the page adds. */
export interface BoardState extends BoardsState {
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
  metadata: MetadataState;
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
  /** The window closes as soon as the board is saved. */
  isClosing: boolean;
  /** Files that are on their way onto the board. */
  incoming: readonly { readonly id: number; readonly names: readonly string[] }[];
  /** Those that must become something else first, which takes a while. */
  conversions: readonly Conversion[];
  /** Those that can't come. */
  fileProblems: readonly { readonly name: string; readonly reason: FileProblem }[];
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
  metadata: defaultMetadataState,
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
  conversions: [],
  fileProblems: [],
  problem: undefined,
  openBoard: undefined,
  isCopying: false,
  cloud: 'none',
  newer: undefined,
  canGoBack: false,
  isClosing: false,
  questions: [],
};

export type BoardStore = StoreApi<BoardState>;

export const boardStore: BoardStore = createStore(() => first);

/** A part of the state: the component is drawn again when that part is another one. */
export function useBoardState<Part>(select: (state: BoardState) => Part): Part {
  return useStore(boardStore, select);
}
