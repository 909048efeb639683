import { useEffect, useState } from 'react';
import { LABELED_BOX_FOCUS } from './labeled-box.tsx';

/** Puts a class on the element right around each control while the control has the keyboard focus. */
export function useFocusMark(
  controls: () => Iterable<HTMLElement | null | undefined>,
  className = LABELED_BOX_FOCUS,
): { onFocus(): void; onBlur(): void } {
  const mark = () => {
    for (const control of controls()) {
      const focused = control?.classList.contains('Mui-focusVisible') ?? false;
      control?.parentElement?.classList.toggle(className, focused);
    }
  };
  useEffect(mark);
  // The framework sets its class only after the event.
  const later = () => void setTimeout(mark, 1);
  return { onFocus: later, onBlur: later };
}

/**
 * A laptop with a touch screen says that it can't hover, and still may have a mouse. This is true while a mouse is over
 * the control on such a device.
 */
export function useHybridHover() {
  const [hovered, setHovered] = useState(false);
  return {
    hovered,
    handlers: {
      onMouseEnter: () => setHovered(navigator.maxTouchPoints > 0),
      onMouseLeave: () => setHovered(false),
    },
  };
}
