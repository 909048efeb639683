/** A pending response, with a timeout. */
export class Pending<Answer> {
  readonly answer: Promise<Answer>;
  readonly #timer: ReturnType<typeof setTimeout>;
  #resolve!: (answer: Answer) => void;
  #reject!: (reason: Error) => void;

  constructor(timeoutMs: number, late: () => Error) {
    this.answer = new Promise((resolve, reject) => {
      this.#resolve = resolve;
      this.#reject = reject;
    });
    // `late` runs only when the time is up, so a request that is answered in time creates no
    // error. Settling again later has no effect, because a promise settles only once.
    this.#timer = setTimeout(() => this.#reject(late()), timeoutMs);
  }

  succeed(answer: Answer): void {
    clearTimeout(this.#timer);
    this.#resolve(answer);
  }

  fail(reason: Error): void {
    clearTimeout(this.#timer);
    this.#reject(reason);
  }
}
