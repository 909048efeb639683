import type { ViewFrame } from './view-frame.ts';

/** How long the main process may take after a press to confirm that the pressed window has the focus. */
const timeout = 400;

/** How many times, and at which interval, a new document is focused until it reports that it has the keyboard. */
const tries = { count: 20, apart: 100 };

/**
 * Keeps the keyboard in the window that is focused on the desktop. In a browser every frame can take the keyboard by
 * itself. So a page in a background window that focuses a field would get what the teacher types in front.
 */
export class KeyboardFocus {
  readonly #belongs: (view: ViewFrame) => boolean;
  readonly #isCovered: () => boolean;
  #wanted: ViewFrame | undefined;
  #pressed: { view: ViewFrame; at: number } | undefined;
  #check: ReturnType<typeof setTimeout> | undefined;
  /** The view whose document last reported that it has the keyboard. */
  #holder: ViewFrame | undefined;

  /**
   * `belongs` returns whether a view may have the keyboard. While `isCovered` returns true, as when the desktop is
   * locked, no page may have it.
   */
  constructor(belongs: (view: ViewFrame) => boolean, isCovered: () => boolean) {
    this.#belongs = belongs;
    this.#isCovered = isCovered;
  }

  give(view: ViewFrame): void {
    this.#wanted = view;
    this.restore();
  }

  /** Returns the keyboard to the focused view, after a menu or a dialog of the screen. */
  restore(): void {
    if (this.#isCovered()) return;
    const frame = this.#wanted && this.#belongs(this.#wanted) ? this.#wanted.frame : undefined;
    // Focus the frame's window, not its element: that would take the focus from the field inside that has it.
    if (!frame) (document.activeElement as HTMLElement | null)?.blur();
    else if (document.activeElement !== frame) frame.contentWindow?.focus();
  }

  /**
   * Called when a frame has a new document, which doesn't inherit the keyboard focus. An address line in which the user
   * types keeps it.
   */
  started(view: ViewFrame): void {
    if (this.#holder === view) this.#holder = undefined;
    this.#giveToDocument(view, tries.count);
  }

  pressed(view: ViewFrame): void {
    this.#pressed = { view, at: performance.now() };
  }

  /** Called when a page reports that it has the keyboard. */
  taken(view: ViewFrame): void {
    this.#holder = view;
    const pressed = this.#pressed?.view === view && performance.now() - this.#pressed.at < timeout;
    this.#pressed = undefined;
    clearTimeout(this.#check);
    this.#check = setTimeout(() => this.#judge(view), pressed ? timeout : 0);
  }

  /** Called when a window has lost the focus. If its page still has the keyboard after a while, it is taken away. */
  lost(view: ViewFrame): void {
    if (document.activeElement === view.frame) setTimeout(() => this.#judge(view), timeout);
  }

  /**
   * Focuses a new document, repeatedly: while a frame changes documents, the browser gives the focus to the old one,
   * and it is lost.
   */
  #giveToDocument(view: ViewFrame, left: number): void {
    const active = document.activeElement;
    const isFree = active === null || active === document.body || active === view.frame;
    const isWanted = view === this.#wanted && this.#belongs(view) && !this.#isCovered();
    if (left === 0 || !isFree || !isWanted || this.#holder === view) return;
    // A focused frame element doesn't pass the focus to its document, so blur it first.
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
