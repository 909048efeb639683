import { type KeyboardEvent, useRef, useState } from 'react';
import { isComposing, keepKeyPress } from '#design';

/** A menu of the header bar. Closed, it gives the focus back to what had it when the menu opened. */
export function useHeaderMenu(onClosed?: () => void) {
  const [anchorEl, setAnchor] = useState<HTMLElement | null>(null);
  const focused = useRef<Element | null>(null);

  function close(): void {
    setAnchor(null);
    if (focused.current instanceof HTMLElement) focused.current.focus();
    onClosed?.();
  }

  return {
    anchorEl,
    open: anchorEl !== null,
    openAt(anchor: HTMLElement): void {
      focused.current = document.activeElement;
      setAnchor(anchor);
    },
    close,
    /** For the list: its options keep their keys, and the layer around them never hears of Escape. */
    onKeyDownCapture(event: KeyboardEvent): void {
      if (event.key !== 'Escape' || isComposing(event)) return;
      keepKeyPress(event.nativeEvent);
      close();
    },
  };
}
