import { useEffect, useState } from 'react';
import { LABELED_BOX_FOCUS } from './labeled-box.tsx';

/** Sets a class on the parent of each control while the control has the focus by keyboard. */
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
  // The framework sets its own class only after the event.
  const later = () => void setTimeout(mark, 1);
  return { onFocus: later, onBlur: later };
}

/**
 * A laptop with a touch screen may report that it can't hover, although it has a mouse. `hovered` is true while a mouse
 * is over the control on such a device.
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
