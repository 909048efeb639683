import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import {
  type CursorState,
  defaultCursorState,
  defaultEditorState,
  defaultToolConfigurationState,
  type EditorState,
  type ToolConfigurationState,
} from '#whiteboard';
import type { PreferencesObject } from '../preferences/codec.ts';
import { type ColorsState, defaultColors } from './colors-slice.ts';
import { type ControlsState, defaultControls } from './controls-slice.ts';
import { type DialogsState, defaultDialogs } from './dialogs-slice.ts';

/** Everything that bar and canvas show. */
export interface AnnotateState {
  /** The engine is still starting. */
  initializing: boolean;
  /** The engine could not start, so that there is nothing to draw on. */
  hasFailed: boolean;
  /** There is ink on the screen. */
  hasUnsavedChanges: boolean;
  color: ColorsState;
  editor: EditorState;
  toolConfig: ToolConfigurationState;
  controls: ControlsState;
  cursor: CursorState;
  dialogs: DialogsState;
  /** What is stored of the teacher's choices, until the bar is measured and can take it. */
  receivedPreferences: PreferencesObject | undefined;
}

export type AnnotateStore = typeof annotateStore;

export const annotateStore = createStore<AnnotateState>(() => ({
  initializing: true,
  hasFailed: false,
  hasUnsavedChanges: false,
  color: defaultColors,
  editor: defaultEditorState,
  toolConfig: defaultToolConfigurationState,
  controls: defaultControls,
  cursor: defaultCursorState,
  dialogs: defaultDialogs,
  receivedPreferences: undefined,
}));

/** The component is drawn again when what it selects changes. */
export function useAnnotateStore<Selected>(select: (state: AnnotateState) => Selected): Selected {
  return useStore(annotateStore, select);
}
