import { type KeyboardEvent, useRef, useState } from 'react';
import { isComposing, keepKeyPress } from '#design';

/** State of a menu in the header bar. Closing it returns the focus to where it was before. */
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
    /**
     * In the capture phase, so that Escape closes only this menu, and not the layer around it. Other keys are left to
     * the options.
     */
    onKeyDownCapture(event: KeyboardEvent): void {
      if (event.key !== 'Escape' || isComposing(event)) return;
      keepKeyPress(event.nativeEvent);
      close();
    },
  };
}
