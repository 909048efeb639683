import { useSyncExternalStore } from 'react';

/** Counted from the start: letters may come between the first drawing and the moment in which it begins to listen. */
let loads = 0;
document.fonts.addEventListener('loadingdone', () => {
  loads += 1;
});

/** Another number whenever letters have come that the page drew, and measured, in some other font until then. */
export function useLoadedFonts(): number {
  return useSyncExternalStore(follow, () => loads);
}

function follow(changed: () => void) {
  document.fonts.addEventListener('loadingdone', changed);
  return () => document.fonts.removeEventListener('loadingdone', changed);
}
