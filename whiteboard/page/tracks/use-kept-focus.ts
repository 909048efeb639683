import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { useBoard } from '../board/index.ts';

/**
 * The buttons change with what is selected. Where a press has taken its own button away, at once or a little later, the
 * first one gets the focus. Answers what is to be called with each press.
 */
export function useKeptFocus(bar: RefObject<HTMLElement | null>): () => void {
  const pressed = useRef<Element | null>(null);
  useBoard(({ tracks }) => tracks);
  useEffect(() => {
    // The user has turned to something else.
    const forget = () => {
      pressed.current = null;
    };
    window.addEventListener('pointerdown', forget, { capture: true });
    window.addEventListener('focusin', forget);
    return () => {
      window.removeEventListener('pointerdown', forget, { capture: true });
      window.removeEventListener('focusin', forget);
    };
  }, []);
  useLayoutEffect(() => {
    if (pressed.current && !pressed.current.isConnected) bar.current?.querySelector('button')?.focus();
  });
  return () => {
    pressed.current = document.activeElement;
  };
}
