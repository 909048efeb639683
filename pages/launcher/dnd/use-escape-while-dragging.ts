import { useEffect } from 'react';

/**
 * Escape takes a dragged tool back, and does no more: neither the key's release, which closes a popup or the launcher, nor
 * that of the button, which would start the tool below, reaches anybody.
 */
export function useEscapeWhileDragging(isDragging: boolean): void {
  useEffect(() => {
    if (!isDragging) return;
    const listening = new AbortController();
    const options = { capture: true, signal: listening.signal };
    addEventListener('keydown', ({ key }) => key === 'Escape' && stopReleases(), options);
    return () => listening.abort();
  }, [isDragging]);
}

function stopReleases(): void {
  const listening = new AbortController();
  const stop = (event: Event) => event.stopPropagation();
  addEventListener('keyup', stop, { capture: true, once: true });
  addEventListener('click', stop, { capture: true, signal: listening.signal });
  // The click follows at once, if there is one.
  addEventListener('pointerup', () => setTimeout(() => listening.abort()), { capture: true, once: true });
}
