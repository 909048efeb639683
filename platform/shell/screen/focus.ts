import type { ViewFrame } from './view-frame.ts';

/** How long after a press the main process has to say that the pressed window has the focus. */
const timeout = 400;

/** How often, and how far apart, a new document is given the keyboard until it says that it has it. */
const tries = { count: 20, apart: 100 };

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
  /** Whose document has said that it has the keyboard. */
  #holder: ViewFrame | undefined;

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

  /** The keyboard that a frame got goes away with its document. An address line that somebody types in keeps it. */
  started(view: ViewFrame): void {
    if (this.#holder === view) this.#holder = undefined;
    this.#giveToDocument(view, tries.count);
  }

  pressed(view: ViewFrame): void {
    this.#pressed = { view, at: performance.now() };
  }

  /** A page says that it has the keyboard. */
  taken(view: ViewFrame): void {
    this.#holder = view;
    const pressed = this.#pressed?.view === view && performance.now() - this.#pressed.at < timeout;
    this.#pressed = undefined;
    clearTimeout(this.#check);
    this.#check = setTimeout(() => this.#judge(view), pressed ? timeout : 0);
  }

  /** A window has lost the focus. The next one's turn comes at once, if there is one. */
  lost(view: ViewFrame): void {
    if (document.activeElement === view.frame) setTimeout(() => this.#judge(view), timeout);
  }

  /** While a frame passes from one document to the next, the browser takes the focus for the old one, and it is lost. */
  #giveToDocument(view: ViewFrame, left: number): void {
    const active = document.activeElement;
    const isFree = active === null || active === document.body || active === view.frame;
    const isWanted = view === this.#wanted && this.#belongs(view) && !this.#isCovered();
    if (left === 0 || !isFree || !isWanted || this.#holder === view) return;
    // An element that has the focus already doesn't pass it on.
    view.frame.blur();
    view.frame.contentWindow?.focus();
    setTimeout(() => this.#giveToDocument(view, left - 1), tries.apart);
  }

  #judge(view: ViewFrame): void {
    if (document.activeElement !== view.frame) return;
    if (this.#belongs(view)) this.#wanted = view;
    else this.restore();
  }
}
