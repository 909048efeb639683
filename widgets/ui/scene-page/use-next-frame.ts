import { useCallback, useEffect, useMemo, useRef } from 'react';

/**
 * Schedules a callback for a later animation frame. A new one replaces the previous one. Cancelled when the component
 * unmounts.
 */
export function useNextFrame() {
  const pending = useRef(0);
  const cancel = useCallback(() => cancelAnimationFrame(pending.current), []);
  useEffect(() => cancel, [cancel]);
  return useMemo(() => {
    const request = (act: () => void, frames = 1) => {
      cancel();
      pending.current = requestAnimationFrame(() => (frames > 1 ? request(act, frames - 1) : act()));
    };
    return { request, cancel };
  }, [cancel]);
}
