import { type FocusEvent, type PointerEvent, useEffect, useRef, useState } from 'react';

/**
 * Whether a text field has the focus, and whether it got it by pointer. The browser can't tell: `:focus-visible` always
 * matches a focused text field.
 */
export function useFieldFocus(startsLikePointer: boolean) {
  const [focused, setFocused] = useState(false);
  const [byPointer, setByPointer] = useState(startsLikePointer);
  const field = useRef<HTMLElement | null>(null);
  const lastByPointer = useRef(false);

  // When the user returns to the window, the field's focus looks as before.
  useEffect(() => {
    let setAside = false;
    const left = () => {
      setAside = lastByPointer.current && document.activeElement === field.current;
    };
    const returned = () => {
      if (setAside) setByPointer(true);
      setAside = false;
    };
    window.addEventListener('blur', left);
    window.addEventListener('focus', returned);
    return () => {
      window.removeEventListener('blur', left);
      window.removeEventListener('focus', returned);
    };
  }, []);

  return {
    focused,
    byPointer,
    handlers: {
      onPointerDownCapture: (event: PointerEvent<HTMLElement>) => {
        if (givesFocus(event.target as HTMLElement)) setByPointer(true);
      },
      onFocusCapture: (event: FocusEvent<HTMLElement>) => {
        if (!isField(event.target)) return;
        field.current = event.target;
        setFocused(true);
      },
      onBlurCapture: (event: FocusEvent<HTMLElement>) => {
        if (!isField(event.target)) return;
        lastByPointer.current = byPointer;
        setFocused(false);
        setByPointer(false);
      },
    },
  };
}

/** Whether a press focuses the field. Presses beside the text do, but not those on an icon or button in the field. */
function givesFocus(pressed: HTMLElement): boolean {
  return isField(pressed) || pressed.matches('.MuiInputBase-root') || pressed.closest('label') !== null;
}

function isField(element: HTMLElement): boolean {
  return element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement;
}
