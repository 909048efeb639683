/** How long after a press the main process has to say that the pressed window has the focus. */
const patience = 400;

/**
 * Keeps the keyboard in the window that has the focus on the desktop. A browser lets every frame take the keyboard by
 * itself; here a page that focuses a field in a window behind must not catch what the teacher types in front.
 */
export class KeyboardFocus {
  readonly #belongs: (frame: HTMLIFrameElement) => boolean;
  #wanted: HTMLIFrameElement | undefined;
  #pressed: { frame: HTMLIFrameElement; at: number } | undefined;

  constructor(belongs: (frame: HTMLIFrameElement) => boolean) {
    this.#belongs = belongs;
  }

  give(frame: HTMLIFrameElement): void {
    this.#wanted = frame;
    focusPage(frame);
  }

  /** Back to where it was, after a menu or a dialog of the screen. */
  restore(): void {
    if (this.#wanted?.isConnected && this.#belongs(this.#wanted)) focusPage(this.#wanted);
    else (document.activeElement as HTMLElement | null)?.blur();
  }

  pressed(frame: HTMLIFrameElement): void {
    this.#pressed = { frame, at: performance.now() };
  }

  /** A page says that it has the keyboard. */
  taken(frame: HTMLIFrameElement): void {
    const check = () => {
      if (document.activeElement !== frame) return;
      if (this.#belongs(frame)) this.#wanted = frame;
      else this.restore();
    };
    const pressed = this.#pressed?.frame === frame && performance.now() - this.#pressed.at < patience;
    this.#pressed = undefined;
    if (pressed) setTimeout(check, patience);
    else check();
  }
}

/** By its window: focusing the frame's element would take the focus from the field that has it inside. */
function focusPage(frame: HTMLIFrameElement): void {
  if (document.activeElement !== frame) frame.contentWindow?.focus();
}
