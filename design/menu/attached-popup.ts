import { type FocusEvent, type KeyboardEvent, useEffect, useEffectEvent, useRef } from 'react';

/**
 * For an element that holds a button and, while it is open, the popup of that button: the popup closes when the teacher
 * turns to something else or presses Escape, and the button gets the focus back that went with the popup.
 */
export function useAttachedPopup(open: boolean, onClose: () => void) {
  const ref = useRef<HTMLDivElement>(null);
  const isEscaping = useRef(false);
  const close = useEffectEvent(onClose);
  useEffect(() => {
    if (!open) return;
    const closeUnlessInside = ({ target }: Event) => {
      if (!ref.current?.contains(target as Node)) close();
    };
    // What had the focus in the popup may have gone, and then nothing in it hears the key.
    const closeWithoutFocus = ({ key }: globalThis.KeyboardEvent) => {
      if (key === 'Escape' && document.activeElement === document.body) close();
    };
    // Also for what a press on the canvas keeps to itself.
    window.addEventListener('pointerdown', closeUnlessInside, { capture: true });
    window.addEventListener('keydown', closeWithoutFocus);
    return () => {
      window.removeEventListener('pointerdown', closeUnlessInside, { capture: true });
      window.removeEventListener('keydown', closeWithoutFocus);
      // What had the focus went with the popup.
      if (document.activeElement === document.body) ref.current?.querySelector('button')?.focus();
    };
  }, [open]);

  return {
    ref,
    onBlur: ({ relatedTarget }: FocusEvent) => {
      if (open && relatedTarget && !ref.current?.contains(relatedTarget)) onClose();
    },
    onKeyDown: (event: KeyboardEvent) => {
      if (event.key !== 'Escape' || !open) return;
      event.stopPropagation();
      isEscaping.current = true;
      onClose();
    },
    // A dialog around it closes when the key goes up.
    onKeyUp: (event: KeyboardEvent) => {
      if (event.key !== 'Escape' || !isEscaping.current) return;
      event.stopPropagation();
      isEscaping.current = false;
    },
  };
}
