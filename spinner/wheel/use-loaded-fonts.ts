import { useSyncExternalStore } from 'react';

let loads = 0;

/** Another number whenever letters have come that the page drew, and measured, in some other font until then. */
export function useLoadedFonts(): number {
  return useSyncExternalStore(follow, () => loads);
}

function follow(changed: () => void) {
  const count = () => {
    loads += 1;
    changed();
  };
  document.fonts.addEventListener('loadingdone', count);
  return () => document.fonts.removeEventListener('loadingdone', count);
}
