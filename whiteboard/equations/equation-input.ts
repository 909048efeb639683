import { goesOnWriting } from '../tools/focus-beside.ts';

/** Names the element that has the focus for the equation that is edited. */
export const equationInputClass = 'equation-input';

/**
 * Has the page's focus for the equation that is edited, so that no button takes its keys. It is no text field: panels would
 * show their own keyboard for one.
 */
export class EquationInput {
  readonly #element = document.createElement('div');
  readonly #listeners = new AbortController();

  constructor(label: string) {
    const element = this.#element;
    element.className = equationInputClass;
    element.tabIndex = -1;
    // Screen readers leave the keys to it.
    element.role = 'application';
    element.ariaLabel = label;
    Object.assign(element.style, { position: 'fixed', outline: 'none' });
    const { signal } = this.#listeners;
    document.body.addEventListener('click', (event) => goesOnWriting(event) && this.focus(), { signal });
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
