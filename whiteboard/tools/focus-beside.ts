/** An open popup, or the button that it belongs to. */
const popups = '[aria-expanded="true"], [role="dialog"], [role="menu"], [role="listbox"]';

/** Whoever presses a button of the page goes on writing on the board; whoever chooses a field writes there. */
export function goesOnWriting({ detail, target }: MouseEvent): boolean {
  const isField = document.activeElement?.matches('input, textarea, select, [contenteditable]') ?? false;
  // Keys press buttons too, and need the focus to go on from there; so does a popup, which closes without it.
  const isByKey = detail === 0;
  const isInPopup = target instanceof Element && target.isConnected && target.closest(popups) !== null;
  return !isField && !isByKey && !isInPopup;
}
