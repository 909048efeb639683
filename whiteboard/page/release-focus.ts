const withoutText = 'input:is([type="range"], [type="checkbox"], [type="radio"], [type="color"])';

/**
 * Takes the focus from sliders and switches after a click. The board ignores keys that are pressed in an input, because
 * they could be letters of a text: Delete, undo and the keys of the tools would do nothing. In a dialog the keys aren't
 * for the board anyway.
 */
export function releaseFocusAfterClicks(): void {
  const release = () => {
    const { activeElement } = document;
    if (!(activeElement instanceof HTMLElement) || !activeElement.matches(withoutText)) return;
    if (!activeElement.closest('[aria-modal="true"]')) activeElement.blur();
  };
  // A click on a label sets the focus after all events.
  window.addEventListener('pointerup', () => setTimeout(release));
  window.addEventListener('click', ({ detail }) => {
    const isByKey = detail === 0;
    if (!isByKey) setTimeout(release);
  });
  // A click on the board takes the focus from a button, but a finger or pen there doesn't. The button's name would stay
  // over the board.
  window.addEventListener(
    'pointerdown',
    ({ target, pointerType }) => {
      const { activeElement } = document;
      const isOnBoard = target instanceof HTMLCanvasElement && pointerType !== 'mouse';
      if (isOnBoard && activeElement instanceof HTMLButtonElement) activeElement.blur();
    },
    { capture: true },
  );
}
