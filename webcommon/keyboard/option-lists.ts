import type { Remover } from '#common';
import { directionOf, neighbourInOrder } from './focus-order.ts';
import { focusElement, isEligible } from './focusable.ts';
import { consume, ESCAPE_KEYS, isActivation, SwallowedReleases } from './key-events.ts';

/**
 * The keys of the open option list of a select, before anything else sees them: arrows and Tab move between the options
 * and around both ends, Enter and Space choose, Escape and Backspace close the list and nothing more. A select in which
 * one types has keys of its own.
 */
export function installOptionListKeys(): Remover {
  const releases = new SwallowedReleases();

  function pressed(event: KeyboardEvent): void {
    const select = [...document.querySelectorAll<HTMLElement>(OPEN_SELECT)].at(-1);
    if (!select) return;
    const direction = directionOf(event);
    const options = optionsOf(select);
    if (ESCAPE_KEYS.includes(event.key) || event.key === 'Backspace') {
      select.click();
      setTimeout(() => focusElement(select));
    } else if (direction) {
      const target = neighbourInOrder(options, direction === 'backwards', currentOption(options));
      focusElement(target);
      target?.scrollIntoView({ block: 'nearest' });
    } else if (isActivation(event)) {
      (currentOption(options) ?? options[0])?.click();
    } else {
      return;
    }
    consume(event);
    releases.afterPress(event);
  }

  const stop = new AbortController();
  const early = { capture: true, signal: stop.signal };
  document.addEventListener('keydown', pressed, early);
  document.addEventListener('keyup', (event) => releases.swallow(event), early);
  return () => stop.abort();
}

const OPEN_SELECT = 'button[aria-haspopup="listbox"][aria-expanded="true"]';

function optionsOf(select: HTMLElement): HTMLElement[] {
  const list = document.getElementById(select.getAttribute('aria-controls') ?? '');
  return [...(list?.querySelectorAll('[role="option"]') ?? [])].filter(isEligible);
}

/** The one with the focus, else the chosen one. */
function currentOption(options: readonly HTMLElement[]): HTMLElement | null {
  const focused = options.find((option) => option.contains(document.activeElement));
  return focused ?? options.find((option) => option.ariaSelected === 'true') ?? null;
}
