import { useSyncExternalStore } from 'react';
import type { Size } from '#common';

let size: Size = { width: 0, height: 0 };

/** The inner size of the window. Updates while the window is resized. */
export function useWindowSize(): Size {
  return useSyncExternalStore(follow, current);
}

function follow(changed: () => void) {
  window.addEventListener('resize', changed);
  return () => window.removeEventListener('resize', changed);
}

/** Returns the same object until the size changes. */
function current(): Size {
  const { innerWidth: width, innerHeight: height } = window;
  if (width !== size.width || height !== size.height) size = { width, height };
  return size;
}
