import { type FocusEvent, type KeyboardEvent, useLayoutEffect, useRef } from 'react';

const steps: Readonly<Record<string, 1 | -1>> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -1, ArrowDown: 1 };

/** Arrow keys move the focus from button to button. With Control they change the slide, as everywhere. Tab leaves the toolbar and later returns to the same button. */
export function useToolbarKeys() {
  const ref = useRef<HTMLDivElement>(null);
  const last = useRef<Element>(undefined);
  // The buttons change with the tools that are allowed.
  useLayoutEffect(() => {
    const buttons = buttonsIn(ref.current);
    const entry = buttons.find((button) => button === last.current) ?? chosenIn(buttons) ?? buttons[0];
    for (const button of buttons) button.tabIndex = button === entry ? 0 : -1;
  });
  return {
    ref,
    onFocus: ({ target }: FocusEvent<HTMLElement>) => {
      const buttons = buttonsIn(ref.current);
      if (!buttons.includes(target as HTMLButtonElement)) return;
      last.current = target;
      for (const button of buttons) button.tabIndex = button === target ? 0 : -1;
    },
    onKeyDown: (event: KeyboardEvent<HTMLElement>) => {
      const buttons = buttonsIn(ref.current);
      const at = buttons.indexOf(event.target as HTMLButtonElement);
      const step = steps[event.key];
      if (!step || at < 0 || event.ctrlKey || event.metaKey || event.altKey) return;
      const isHorizontal = event.key === 'ArrowLeft' || event.key === 'ArrowRight';
      const isMirrored = isHorizontal && getComputedStyle(event.currentTarget).direction === 'rtl';
      event.preventDefault();
      event.stopPropagation();
      buttons.at((at + (isMirrored ? -step : step)) % buttons.length)?.focus();
    },
  };
}

/** The buttons of the bar itself, without those in its popups. */
function buttonsIn(bar: HTMLElement | null): HTMLButtonElement[] {
  return [...(bar?.querySelectorAll('button') ?? [])].filter((button) => !button.closest('.BoardPopup'));
}

function chosenIn(buttons: readonly HTMLButtonElement[]): HTMLButtonElement | undefined {
  return buttons.find((button) => button.ariaPressed === 'true');
}
