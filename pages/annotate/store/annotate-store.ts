import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import {
  type CursorState,
  defaultCursorState,
  defaultEditorState,
  defaultToolConfigurationState,
  type EditedObjects,
  type EditorState,
  type ToolConfigurationState,
} from '#whiteboard';
import type { PreferencesObject } from '../preferences/codec.ts';
import { type ColorsState, defaultColors } from './colors-slice.ts';
import { type ControlsState, defaultControls } from './controls-slice.ts';
import { type DialogsState, defaultDialogs } from './dialogs-slice.ts';

/** The state that the bar and the canvas show. */
export interface AnnotateState {
  /** Whether the engine is still starting. */
  initializing: boolean;
  /** Whether the engine couldn't start, so that drawing is impossible. */
  hasFailed: boolean;
  /** Whether there is unsaved ink. */
  hasUnsavedChanges: boolean;
  /** The objects that the teacher has just deleted, undone or redone. Undefined after any other change. */
  edited: EditedObjects | undefined;
  color: ColorsState;
  editor: EditorState;
  toolConfig: ToolConfigurationState;
  controls: ControlsState;
  cursor: CursorState;
  dialogs: DialogsState;
  /** The stored preferences, until the bar has been measured and they can be applied. */
  receivedPreferences: PreferencesObject | undefined;
}

export type AnnotateStore = typeof annotateStore;

export const annotateStore = createStore<AnnotateState>(() => ({
  initializing: true,
  hasFailed: false,
  hasUnsavedChanges: false,
  edited: undefined,
  color: defaultColors,
  editor: defaultEditorState,
  toolConfig: defaultToolConfigurationState,
  controls: defaultControls,
  cursor: defaultCursorState,
  dialogs: defaultDialogs,
  receivedPreferences: undefined,
}));

/** Returns a selected part of the store, and renders the component again when it changes. */
export function useAnnotateStore<Selected>(select: (state: AnnotateState) => Selected): Selected {
  return useStore(annotateStore, select);
}
