/**
 * Announces texts to screen readers through two hidden elements. They are emptied first, so that the same text is read
 * again.
 */
export class Announcer {
  readonly #regions: () => readonly (HTMLElement | null)[];
  #frame = 0;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(regions: () => readonly (HTMLElement | null)[]) {
    this.#regions = regions;
  }

  /** Announces a step while a tool is being moved, in the first element only. */
  say(text: string): void {
    if (text) this.#speak(this.#regions().slice(0, 1), text);
  }

  /** Announces the end of a move in both elements, because the first may have been interrupted. */
  sayAtLast(text: string, delay = 0): void {
    if (!text) return;
    clearTimeout(this.#timer);
    const regions = this.#regions();
    if (delay === 0) {
      this.#speak(regions, text);
      return;
    }
    write(regions, '');
    this.#timer = setTimeout(() => write(regions, text), delay);
  }

  stop(): void {
    cancelAnimationFrame(this.#frame);
    clearTimeout(this.#timer);
  }

  #speak(regions: readonly (HTMLElement | null)[], text: string): void {
    cancelAnimationFrame(this.#frame);
    write(regions, '');
    this.#frame = requestAnimationFrame(() => write(regions, text));
  }
}

function write(regions: readonly (HTMLElement | null)[], text: string): void {
  for (const region of regions) if (region) region.textContent = text;
}
