import type { Remover } from '#common';
import { directionOf, neighbourInOrder } from './focus-order.ts';
import { focusElement, isEligible, isShown } from './focusable.ts';
import { consume, ESCAPE_KEYS, isActivation, SwallowedReleases } from './key-events.ts';

/**
 * The keys of the open option list of a select, before anything else sees them: arrows and Tab move between the options
 * and around both ends, Enter and Space choose, Escape and Backspace close the list and nothing more. A select names its
 * list "menu-" and its own id.
 */
export function installOptionListKeys(selectIds: readonly string[]): Remover {
  const releases = new SwallowedReleases();

  function pressed(event: KeyboardEvent): void {
    const selectId = openSelect(selectIds);
    if (!selectId) return;
    const direction = directionOf(event);
    const options = optionsOf(selectId);
    if (ESCAPE_KEYS.includes(event.key) || event.key === 'Backspace') {
      const select = document.getElementById(selectId);
      select?.click();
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

/** The last of the selects whose list is open. */
export function openSelect(selectIds: readonly string[]): string | undefined {
  return selectIds.findLast((id) => {
    const list = document.getElementById(`menu-${id}`);
    return list && list.ariaHidden !== 'true' && isShown(list);
  });
}

function optionsOf(selectId: string): HTMLElement[] {
  const list = document.getElementById(`menu-${selectId}`);
  return [...(list?.querySelectorAll('[role="option"]') ?? [])].filter(isEligible);
}

/** The one with the focus, else the chosen one. */
function currentOption(options: readonly HTMLElement[]): HTMLElement | null {
  const focused = options.find((option) => option.contains(document.activeElement));
  return focused ?? options.find((option) => option.ariaSelected === 'true') ?? null;
}
