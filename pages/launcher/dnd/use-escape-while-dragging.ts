import { useEffect } from 'react';

/**
 * Lets Escape cancel a drag and do nothing else. The key's release would close a popup or the launcher, and the
 * button's release would start the tool below the pointer, so both are stopped.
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
  // If there is a click, it follows immediately.
  addEventListener('pointerup', () => setTimeout(() => listening.abort()), { capture: true, once: true });
}
