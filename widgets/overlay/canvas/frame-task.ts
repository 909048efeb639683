/** Runs a callback on the next animation frame. Several requests before that run it only once. */
export class FrameTask {
  readonly #run: (now: number) => void;
  #frame = 0;
  #ended = false;

  constructor(run: (now: number) => void) {
    this.#run = run;
  }

  request(): void {
    if (this.#frame !== 0 || this.#ended) return;
    this.#frame = requestAnimationFrame((now) => {
      this.#frame = 0;
      this.#run(now);
    });
  }

  cancel(): void {
    cancelAnimationFrame(this.#frame);
    this.#frame = 0;
  }

  /** Cancels the task and ignores later requests. */
  destroy(): void {
    this.cancel();
    this.#ended = true;
  }
}
