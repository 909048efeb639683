import { type KeyboardEvent, useEffect, useLayoutEffect, useRef } from 'react';
import { equationInputClass } from '#whiteboard/equations';
import { arrows, buttonsIn, nearest } from './nearest-button.ts';

/**
 * Tab moves the focus here from the equation, and Escape back. The arrow keys move it to the nearest button in their
 * direction. Tab leaves the group and later returns to the same button.
 */
export function useKeyGrid<Element extends HTMLElement>() {
  const ref = useRef<Element>(null);
  const last = useRef<EventTarget>(undefined);
  const enter = (entry: EventTarget | undefined) => {
    for (const button of buttonsIn(ref.current)) button.tabIndex = button === entry ? 0 : -1;
  };
  // Each group has other buttons.
  useLayoutEffect(() => {
    const buttons = buttonsIn(ref.current);
    enter(buttons.find((button) => button === last.current) ?? buttons[0]);
  });
  useEffect(() => {
    const comeIn = (event: globalThis.KeyboardEvent) => {
      const isFromEquation = event.target instanceof Element && event.target.classList.contains(equationInputClass);
      if (event.key !== 'Tab' || event.shiftKey || !isFromEquation) return;
      event.preventDefault();
      buttonsIn(ref.current)
        .find((button) => button.tabIndex === 0)
        ?.focus();
    };
    window.addEventListener('keydown', comeIn);
    return () => window.removeEventListener('keydown', comeIn);
  }, []);
  return {
    ref,
    onFocus: ({ target }: { target: EventTarget }) => {
      last.current = target;
      enter(target);
    },
    onKeyDown: (event: KeyboardEvent) => {
      const way = arrows[event.key];
      if (event.key === 'Escape') {
        event.stopPropagation();
        document.querySelector<HTMLElement>(`.${equationInputClass}`)?.focus();
      }
      if (!way) return;
      event.preventDefault();
      event.stopPropagation();
      nearest(event.target as HTMLElement, buttonsIn(ref.current), way)?.focus();
    },
  };
}
