/**
 * Gives the keyboard back to the element that had it when the window comes forward again. A browser takes it from the
 * element when a frame beside this one gets it; windows of their own keep theirs.
 */
export function rememberFocus(): void {
  let last: Element | null = null;
  window.addEventListener('focusin', ({ target }) => {
    last = target as Element;
  });
  window.addEventListener('focusout', () => {
    setTimeout(() => {
      if (document.hasFocus() && document.activeElement === document.body) last = null;
    });
  });
  window.addEventListener('blur', () => {
    setTimeout(() => {
      if (document.activeElement instanceof HTMLIFrameElement) last = document.activeElement;
    });
  });
  window.addEventListener('focus', () => {
    if (!last?.isConnected || document.activeElement !== document.body) return;
    if (last instanceof HTMLIFrameElement) last.contentWindow?.focus();
    else (last as HTMLElement).focus({ preventScroll: true });
  });
}
