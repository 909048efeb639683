interface BoardChangesOptions {
  /** Whether others see the board on the screen. */
  readonly isShared: () => boolean;
  /** Asks the teacher whether the others may see the board that she is about to open. */
  readonly showOthers: () => Promise<boolean>;
}

/**
 * Runs everything that opens, shares or leaves a board one after the other. What takes long, such as reading a file,
 * comes before and delays nothing.
 */
export class BoardChanges {
  readonly #options: BoardChangesOptions;
  #last: Promise<unknown> = Promise.resolve();
  /** Number of changes that are running or waiting. */
  #count = 0;
  /** How often the teacher has asked for another board. Only the last one opens if several are being read. */
  #requests = 0;

  constructor(options: BoardChangesOptions) {
    this.#options = options;
  }

  get isIdle(): boolean {
    return this.#count === 0;
  }

  /** Resolves once the present changes have ended. */
  get ended(): Promise<unknown> {
    return this.#last;
  }

  run<Result>(work: () => Promise<Result>): Promise<Result> {
    this.#count += 1;
    const result = this.#last.then(work).finally(() => {
      this.#count -= 1;
    });
    this.#last = result.catch(() => {});
    return result;
  }

  /** Called when the teacher wants something else than the boards that are still being read. They don't open any more. */
  dropRequests(): void {
    this.#requests += 1;
  }

  /**
   * Shows another board, which may be private: if others would see it, the teacher is asked first. While it is being
   * read, she can draw on the present one, share it, or open another one in its place. Returns whether it was shown.
   * `hasLines`: what she draws meanwhile is for this board. So it is shown first, even if she asks for another one, but
   * not to others.
   */
  async bring<Content>(
    read: () => Promise<Content>,
    show: (content: Content) => Promise<void>,
    { hasLines = false } = {},
  ): Promise<boolean> {
    const { isShared, showOthers } = this.#options;
    this.dropRequests();
    const request = this.#requests;
    const content = await read();
    const tryToShow = (isAllowed: boolean) =>
      this.run(async () => {
        const isDropped = request !== this.#requests;
        if (isDropped && (!hasLines || isAllowed || isShared())) return false;
        if (isShared() && !isAllowed) return undefined;
        await show(content);
        return true;
      });
    // Other changes of the board needn't wait for her answer.
    return (await tryToShow(false)) ?? ((await showOthers()) && (await tryToShow(true)) === true);
  }
}
