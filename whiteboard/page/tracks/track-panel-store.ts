import { createStore } from 'zustand/vanilla';
import { board } from '../board/index.ts';

/** Whether the track editor is open: most teachers never need it. */
export const trackPanelStore = createStore(() => ({ isOpen: false }));

export function toggleTracks(): void {
  const isOpen = !trackPanelStore.getState().isOpen;
  trackPanelStore.setState({ isOpen });
  board.sdk.tracks.setUpdateEditorTracksOnChange(isOpen);
}
