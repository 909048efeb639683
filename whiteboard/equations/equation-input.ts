import { keepsTypingFocus } from '../tools/focus-beside.ts';

/** The class of the element that has the focus while an equation is edited. */
export const equationInputClass = 'equation-input';

/** How the clipboard reads and changes the equation. */
export interface EquationClipboard {
  /** The selection as TeX, which other programs understand too. */
  selected(): string;
  remove(): void;
  insert(tex: string): void;
}

/**
 * Holds the page's focus while an equation is edited, so that no button gets its keys. It is no text field, because
 * panels would show their own keyboard for one.
 */
export class EquationInput {
  readonly #element = document.createElement('div');
  readonly #listeners = new AbortController();

  constructor(label: string, clipboard: EquationClipboard) {
    const element = this.#element;
    element.className = equationInputClass;
    element.tabIndex = -1;
    // With this role, screen readers pass all keys on.
    element.role = 'application';
    element.ariaLabel = label;
    Object.assign(element.style, { position: 'fixed', outline: 'none' });
    const { signal } = this.#listeners;
    document.body.addEventListener('click', (event) => keepsTypingFocus(event) && this.focus(), { signal });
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

/** Returns whether anything was selected. */
function copy(event: ClipboardEvent, { selected }: EquationClipboard): boolean {
  const tex = selected();
  if (tex === '') return false;
  event.preventDefault();
  event.stopPropagation();
  event.clipboardData?.setData('text/plain', tex);
  return true;
}

/** Pastes text into the equation. Any other content is left to the board. */
function paste(event: ClipboardEvent, { insert }: EquationClipboard): void {
  const text = event.clipboardData?.getData('text/plain').trim();
  if (!text) return;
  event.preventDefault();
  event.stopPropagation();
  // TeX within a text often stands between delimiters, such as "$".
  insert(text.replace(/^(?:\$\$?|\\[[(])(.*?)(?:\$\$?|\\[\])])$/s, '$1'));
}
