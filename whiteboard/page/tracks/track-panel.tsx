import { lazy, Suspense } from 'react';
import { useStore } from 'zustand';
import { trackPanelStore } from './track-panel-store.ts';

const TrackEditor = lazy(() => import('./track-editor.tsx'));

/** The timeline of the recording, with its edits. It is loaded when the teacher first opens it. */
export function TrackPanel() {
  const isOpen = useStore(trackPanelStore, (state) => state.isOpen);
  return isOpen ? (
    <Suspense>
      <TrackEditor />
    </Suspense>
  ) : null;
}
