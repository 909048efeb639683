/**
 * Marks the page with the class `byFinger` while the last pointer over it was a finger. The browser counts a button as
 * hovered until the finger presses something else, so it would look like a second chosen one.
 */
export function markFingers(): void {
  window.addEventListener('pointerover', ({ pointerType }) => {
    document.documentElement.classList.toggle('byFinger', pointerType === 'touch');
  });
}
