import { useCallback, useEffect, useRef } from 'react';
import { bridged } from '../bridged-window.ts';

/** Used if the bar's animation never reports its end. */
const FALLBACK = 350;

/** Tells the main process once after each closing animation, unless the menu has opened again meanwhile. */
export function useCloseHandshake(isOpen: boolean): () => void {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const wasOpen = useRef(isOpen);
  const complete = useCallback(() => {
    if (timer.current === undefined) return;
    clearTimeout(timer.current);
    timer.current = undefined;
    bridged.deskhost?.menuCloseAnimationComplete();
  }, []);
  useEffect(() => {
    if (wasOpen.current && !isOpen) timer.current = setTimeout(complete, FALLBACK);
    wasOpen.current = isOpen;
    return () => {
      clearTimeout(timer.current);
      timer.current = undefined;
    };
  }, [isOpen, complete]);
  return complete;
}
