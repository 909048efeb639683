import { useCallback, useEffect, useMemo, useRef } from 'react';

/** One thing to do on a coming animation frame; a new one takes the place of the old. None runs after the view has gone. */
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
