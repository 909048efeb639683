import { type FocusEvent, type PointerEvent, useEffect, useRef, useState } from 'react';

/**
 * Whether a text field has the focus, and whether a pointer gave it. The browser can't tell: to it a text field with the
 * focus always looks as if the keyboard had given it.
 */
export function useFieldFocus(startsLikePointer: boolean) {
  const [focused, setFocused] = useState(false);
  const [byPointer, setByPointer] = useState(startsLikePointer);
  const field = useRef<HTMLElement | null>(null);
  const lastByPointer = useRef(false);

  // Who comes back to the window finds the field as it was left.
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

/** A press beside the text does too, but not one on a glyph or a button in the field. */
function givesFocus(pressed: HTMLElement): boolean {
  return isField(pressed) || pressed.matches('.MuiInputBase-root') || pressed.closest('label') !== null;
}

function isField(element: HTMLElement): boolean {
  return element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement;
}
