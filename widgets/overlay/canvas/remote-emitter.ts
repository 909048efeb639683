/** The most states that a surface sends in a second. */
export const REMOTE_EMIT_RATE = 30;
/** How many of its own states a surface remembers. */
export const RECENT_EMIT_LIMIT = 64;

interface EmitterOptions<State> {
  /** The state as it is now; null while the surface has no size. */
  build: () => State | null;
  /** Two states with the same key are the same state. */
  keyOf: (state: State) => string;
}

/**
 * Tells other surfaces what is shown here: always the newest state, never more often than they can use. Whatever is sent
 * comes back through the store that the surfaces share, late when the hand has moved on; `isOwn` tells those apart.
 */
export class RemoteEmitter<State> {
  listener: ((state: State) => void) | undefined;
  readonly recentRemoteEmits: string[] = [];
  readonly #options: EmitterOptions<State>;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #lastTime = Number.NEGATIVE_INFINITY;
  #ended = false;

  constructor(options: EmitterOptions<State>) {
    this.#options = options;
  }

  schedule(): void {
    if (!this.listener || this.#timer !== undefined || this.#ended) return;
    const wait = Math.max(0, 1000 / REMOTE_EMIT_RATE - (performance.now() - this.#lastTime));
    this.#timer = setTimeout(() => this.#emit(), wait);
  }

  /** Another surface has spoken meanwhile: what was still to be told is out of date. */
  drop(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
  }

  isOwn(state: State): boolean {
    return this.recentRemoteEmits.includes(this.#options.keyOf(state));
  }

  /** Takes a state for one that was sent from here. */
  remember(state: State): void {
    this.recentRemoteEmits.push(this.#options.keyOf(state));
    if (this.recentRemoteEmits.length > RECENT_EMIT_LIMIT) this.recentRemoteEmits.shift();
  }

  destroy(): void {
    this.drop();
    this.#ended = true;
    this.listener = undefined;
  }

  #emit(): void {
    this.#timer = undefined;
    this.#lastTime = performance.now();
    const state = this.#options.build();
    if (!state) return;
    this.remember(state);
    this.listener?.(state);
  }
}
