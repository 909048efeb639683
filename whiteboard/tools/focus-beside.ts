/** An open popup, or the button that it belongs to. */
const popups = '[aria-expanded="true"], [role="dialog"], [role="menu"], [role="listbox"]';

/**
 * Whether the focus should return to the board after a click. It does after pressing a button of the page, but not
 * after choosing a field.
 */
export function keepsTypingFocus({ detail, target }: MouseEvent): boolean {
  const isField = document.activeElement?.matches('input, textarea, select, [contenteditable]') ?? false;
  // Keyboard users need the focus to stay on the button. A popup needs it too, because it would close without it.
  const isByKey = detail === 0;
  const isInPopup = target instanceof Element && target.isConnected && target.closest(popups) !== null;
  return !isField && !isByKey && !isInPopup;
}
