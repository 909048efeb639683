/**
 * Lets the elements of this document have and keep the focus as in a window of their own. A browser takes it from them
 * when a frame beside this one gets the keyboard, and lets any frame take the keyboard from the one that has it.
 */
export class FocusMemory {
  readonly #hasWindow: () => boolean;
  #last: HTMLElement | null = null;

  /** `hasWindow` says whether the keyboard is in the document's window at all. */
  constructor(hasWindow: () => boolean) {
    this.#hasWindow = hasWindow;
    this.#holdBack();
    window.addEventListener('focusin', ({ target }) => {
      this.#last = target as HTMLElement;
    });
    window.addEventListener('focusout', () => {
      setTimeout(() => {
        if (document.hasFocus() && document.activeElement === document.body) this.#last = null;
      });
    });
    window.addEventListener('blur', () => {
      setTimeout(() => {
        if (document.activeElement instanceof HTMLIFrameElement) this.#last = document.activeElement;
      });
    });
    window.addEventListener('focus', () => this.#giveBack());
    // Browsers ignore the attribute in a frame of another host.
    document.addEventListener('DOMContentLoaded', () => {
      if (!this.#last) document.querySelector<HTMLElement>('[autofocus]')?.focus();
    });
  }

  /** A page behind may choose what has the focus in it, which counts once its window comes forward. */
  #holdBack(): void {
    const focus = HTMLElement.prototype.focus;
    const memory = this;
    HTMLElement.prototype.focus = function (options) {
      if (memory.#hasWindow()) focus.call(this, options);
      else memory.#last = this;
    };
  }

  #giveBack(): void {
    const last = this.#last;
    if (!last?.isConnected || document.activeElement !== document.body) return;
    if (last instanceof HTMLIFrameElement) last.contentWindow?.focus();
    else last.focus({ preventScroll: true });
  }
}
