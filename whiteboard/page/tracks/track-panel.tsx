import { lazy, Suspense } from 'react';
import { useStore } from 'zustand';
import { trackDesk } from './track-desk.ts';

const TrackEditor = lazy(() => import('./track-editor.tsx'));

/** The stretches of a recording on a line of time, to be cut and changed. Loaded with the first press on its button. */
export function TrackPanel() {
  const isOpen = useStore(trackDesk, (state) => state.isOpen);
  return isOpen ? (
    <Suspense>
      <TrackEditor />
    </Suspense>
  ) : null;
}
