import { createStore } from 'zustand/vanilla';
import { board } from '../board/index.ts';

/** Whether the track editor is open: most teachers never need it. */
export const trackDesk = createStore(() => ({ isOpen: false }));

export function toggleTracks(): void {
  const isOpen = !trackDesk.getState().isOpen;
  trackDesk.setState({ isOpen });
  board.sdk.tracks.setUpdateEditorTracksOnChange(isOpen);
}
