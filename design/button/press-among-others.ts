import { type TouchEvent, useRef } from 'react';

/** The browser makes a click only of a finger that is alone on the screen: beside a board others may draw meanwhile. */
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
