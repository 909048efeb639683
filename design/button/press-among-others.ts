import { type TouchEvent, useRef } from 'react';

/**
 * Makes a button work while other fingers touch the screen, such as on a whiteboard. The browser creates clicks only
 * for a single touch.
 */
export function usePressAmongOthers() {
  const hasCompany = useRef(false);
  return {
    onTouchStart: ({ touches }: TouchEvent) => {
      hasCompany.current = touches.length > 1;
    },
    onTouchEnd: (event: TouchEvent<HTMLElement>) => {
      if (!hasCompany.current && event.touches.length === 0) return;
      event.preventDefault();
      const { clientX, clientY } = event.changedTouches[0]!;
      const button = event.currentTarget;
      if (button.contains(document.elementFromPoint(clientX, clientY))) button.click();
    },
  };
}
