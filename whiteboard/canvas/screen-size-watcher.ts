import { DebounceMode, Debouncer, type Size } from '#common';

/** The window's inner size in style pixels, and how many device pixels one of them takes. */
export interface ScreenSize extends Size {
  pixelRatio: number;
}

export function screenSize(): ScreenSize {
  return { width: window.innerWidth, height: window.innerHeight, pixelRatio: window.devicePixelRatio };
}

/** Reports the window's size and pixel ratio whenever one of them changes. */
export class ScreenSizeWatcher {
  readonly #callback: (size: ScreenSize) => void;
  readonly #throttle: Debouncer;
  #listeners: AbortController | undefined;

  constructor(callback: (size: ScreenSize) => void, wait: number) {
    this.#callback = callback;
    this.#throttle = new Debouncer(wait, DebounceMode.LATEST);
  }

  createListeners(): void {
    this.removeListeners();
    this.#listeners = new AbortController();
    const { signal } = this.#listeners;
    window.addEventListener('resize', () => this.#report(), { signal });
    // The query matches only the present ratio, so each change needs a new one.
    matchMedia(`(resolution: ${window.devicePixelRatio}dppx)`).addEventListener(
      'change',
      () => {
        this.#report();
        this.createListeners();
      },
      { signal },
    );
  }

  removeListeners(): void {
    this.#listeners?.abort();
    this.#listeners = undefined;
  }

  destroy(): void {
    this.#throttle.cancel();
    this.removeListeners();
  }

  #report(): void {
    this.#throttle.processEvent(() => this.#callback(screenSize()));
  }
}
