import { useSyncExternalStore } from 'react';

const wide = '(min-width: 961px)';

/** Whether there is room for the settings beside the scene. */
export function useIsWide(): boolean {
  return useSyncExternalStore(subscribe, () => matchMedia(wide).matches);
}

function subscribe(listener: () => void): () => void {
  const query = matchMedia(wide);
  query.addEventListener('change', listener);
  return () => query.removeEventListener('change', listener);
}
