import { useRef, useState } from 'react';

/** A menu of the header bar. Closed, it gives the focus back to what had it when the menu opened. */
export function useHeaderMenu() {
  const [anchorEl, setAnchor] = useState<HTMLElement | null>(null);
  const focused = useRef<Element | null>(null);
  return {
    anchorEl,
    open: anchorEl !== null,
    openAt(anchor: HTMLElement): void {
      focused.current = document.activeElement;
      setAnchor(anchor);
    },
    close(): void {
      setAnchor(null);
      if (focused.current instanceof HTMLElement) focused.current.focus();
    },
  };
}
