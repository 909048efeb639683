import { goesOnWriting } from '../tools/focus-beside.ts';

/** Names the element that has the focus for the equation that is edited. */
export const equationInputClass = 'equation-input';

/** What the clipboard takes from the equation, and brings it. */
export interface EquationClipboard {
  /** In the notation of TeX, which other programs know too. */
  selected(): string;
  remove(): void;
  insert(tex: string): void;
}

/**
 * Has the page's focus for the equation that is edited, so that no button takes its keys. It is no text field: panels would
 * show their own keyboard for one.
 */
export class EquationInput {
  readonly #element = document.createElement('div');
  readonly #listeners = new AbortController();

  constructor(label: string, clipboard: EquationClipboard) {
    const element = this.#element;
    element.className = equationInputClass;
    element.tabIndex = -1;
    // Screen readers leave the keys to it.
    element.role = 'application';
    element.ariaLabel = label;
    Object.assign(element.style, { position: 'fixed', outline: 'none' });
    const { signal } = this.#listeners;
    document.body.addEventListener('click', (event) => goesOnWriting(event) && this.focus(), { signal });
    element.addEventListener('copy', (event) => copy(event, clipboard), { signal });
    element.addEventListener('cut', (event) => copy(event, clipboard) && clipboard.remove(), { signal });
    element.addEventListener('paste', (event) => paste(event, clipboard), { signal });
    document.body.append(element);
    this.focus();
  }

  focus(): void {
    this.#element.focus({ preventScroll: true });
  }

  destroy(): void {
    this.#listeners.abort();
    this.#element.remove();
  }
}

/** Answers whether anything was selected. */
function copy(event: ClipboardEvent, { selected }: EquationClipboard): boolean {
  const tex = selected();
  if (tex === '') return false;
  event.preventDefault();
  event.stopPropagation();
  event.clipboardData?.setData('text/plain', tex);
  return true;
}

/** What isn't text comes onto the board. */
function paste(event: ClipboardEvent, { insert }: EquationClipboard): void {
  const text = event.clipboardData?.getData('text/plain').trim();
  if (!text) return;
  event.preventDefault();
  event.stopPropagation();
  // Around TeX in a text there are signs that tell it apart.
  insert(text.replace(/^(?:\$\$?|\\[[(])(.*?)(?:\$\$?|\\[\])])$/s, '$1'));
}
