/** Maximum number of states that a surface sends per second. */
export const REMOTE_EMIT_RATE = 30;
/** Number of its own recent states that a surface remembers. */
export const RECENT_EMIT_LIMIT = 64;

interface EmitterOptions<State> {
  /** Returns the current state, or null while the surface has no size. */
  build: () => State | null;
  /** States with the same key are equal. */
  keyOf: (state: State) => string;
}

/**
 * Sends the state of this surface to others: always the latest one, at a limited rate. Sent states come back through
 * the shared store, possibly after newer changes. `isOwn` recognises them.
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

  /** Cancels a scheduled update, because a newer state has arrived from another surface. */
  drop(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
  }

  isOwn(state: State): boolean {
    return this.recentRemoteEmits.includes(this.#options.keyOf(state));
  }

  /** Marks a state as sent from here. */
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
