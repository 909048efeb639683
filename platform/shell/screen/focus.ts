import type { ViewFrame } from './view-frame.ts';

/** How long after a press the main process has to say that the pressed window has the focus. */
const patience = 400;

/**
 * Keeps the keyboard in the window that has the focus on the desktop. A browser lets every frame take the keyboard by
 * itself; here a page that focuses a field in a window behind must not catch what the teacher types in front.
 */
export class KeyboardFocus {
  readonly #belongs: (view: ViewFrame) => boolean;
  readonly #isCovered: () => boolean;
  #wanted: ViewFrame | undefined;
  #pressed: { view: ViewFrame; at: number } | undefined;
  #check: ReturnType<typeof setTimeout> | undefined;

  /** While the desktop is covered, as by its lock, no page gets the keyboard. */
  constructor(belongs: (view: ViewFrame) => boolean, isCovered: () => boolean) {
    this.#belongs = belongs;
    this.#isCovered = isCovered;
  }

  give(view: ViewFrame): void {
    this.#wanted = view;
    this.restore();
  }

  /** Back to where it was, after a menu or a dialog of the screen. */
  restore(): void {
    if (this.#isCovered()) return;
    const frame = this.#wanted && this.#belongs(this.#wanted) ? this.#wanted.frame : undefined;
    // By its window: focusing the frame's element would take the focus from the field that has it inside.
    if (!frame) (document.activeElement as HTMLElement | null)?.blur();
    else if (document.activeElement !== frame) frame.contentWindow?.focus();
  }

  /** The keyboard that a frame got goes away with its document. */
  started(view: ViewFrame): void {
    if (view === this.#wanted && this.#belongs(view) && !this.#isCovered()) view.frame.contentWindow?.focus();
  }

  pressed(view: ViewFrame): void {
    this.#pressed = { view, at: performance.now() };
  }

  /** A page says that it has the keyboard. */
  taken(view: ViewFrame): void {
    const pressed = this.#pressed?.view === view && performance.now() - this.#pressed.at < patience;
    this.#pressed = undefined;
    clearTimeout(this.#check);
    this.#check = setTimeout(() => this.#judge(view), pressed ? patience : 0);
  }

  /** A window has lost the focus. The next one's turn comes at once, if there is one. */
  lost(view: ViewFrame): void {
    if (document.activeElement === view.frame) setTimeout(() => this.#judge(view), patience);
  }

  #judge(view: ViewFrame): void {
    if (document.activeElement !== view.frame) return;
    if (this.#belongs(view)) this.#wanted = view;
    else this.restore();
  }
}
