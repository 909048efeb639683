import { useSyncExternalStore } from 'react';

/** Counts font loads from the start, because a font may load after the first render but before React subscribes. */
let loads = 0;
document.fonts.addEventListener('loadingdone', () => {
  loads += 1;
});

/**
 * Returns a number that changes when a font has loaded. Texts that were measured in the fallback font must be measured
 * again.
 */
export function useLoadedFonts(): number {
  return useSyncExternalStore(follow, () => loads);
}

function follow(changed: () => void) {
  document.fonts.addEventListener('loadingdone', changed);
  return () => document.fonts.removeEventListener('loadingdone', changed);
}
