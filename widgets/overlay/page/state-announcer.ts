/** Milliseconds without movement before a screen reader announces the new position. */
const ANNOUNCEMENT_DELAY = 400;

/** Announces a state to screen readers once it has stopped changing. Doesn't repeat the same text. */
export class StateAnnouncer<State> {
  readonly #announce: (text: string) => void;
  readonly #formatState: (state: State) => string;
  readonly #delay: number;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #last = '';

  constructor(announce: (text: string) => void, formatState: (state: State) => string, delay = ANNOUNCEMENT_DELAY) {
    this.#announce = announce;
    this.#formatState = formatState;
    this.#delay = delay;
  }

  scheduleState(state: State): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.#tell(this.#formatState(state)), this.#delay);
  }

  announceNow(text: string): void {
    clearTimeout(this.#timer);
    this.#tell(text);
  }

  destroy(): void {
    clearTimeout(this.#timer);
  }

  #tell(text: string): void {
    if (text === this.#last) return;
    this.#last = text;
    this.#announce(text);
  }
}
