import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { useBoard } from '../board/index.ts';

/**
 * The buttons change with the selection. If a pressed button disappears, at once or a little later, the first one gets
 * the focus. Returns a function to call with each press.
 */
export function useKeptFocus(bar: RefObject<HTMLElement | null>): () => void {
  const pressed = useRef<Element | null>(null);
  useBoard(({ tracks }) => tracks);
  useEffect(() => {
    // The user has pressed or focused something else.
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
