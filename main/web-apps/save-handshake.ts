import type { View } from '#platform/shell';

const CHECK_INTERVAL = 100;
/** A page that hasn't answered by then has nothing to save, or is past answering. */
const ACKNOWLEDGEMENT_LIMIT = 500;

/** Waits until a page has saved. Once it has said that it is saving, it has all the time that it needs. */
export class SaveHandshake {
  #hasAcknowledged = false;
  #isAllowed = false;
  #running: View | undefined;

  /** The page is saving the teacher's work. */
  get isSaving(): boolean {
    return this.#running !== undefined && this.#hasAcknowledged && !this.#isAllowed;
  }

  /** `ask` tells the page; resolves when it may go. */
  async run(page: View, ask: () => void): Promise<void> {
    this.#running = page;
    this.#hasAcknowledged = false;
    this.#isAllowed = false;
    let isGone = false;
    // A page that breaks off, or loads anew, can't answer any more.
    const removers = [page.once('destroyed', () => (isGone = true)), page.once('load-started', () => (isGone = true))];
    ask();
    for (let elapsed = 0; !this.#isAllowed && !isGone && !page.destroyed; elapsed += CHECK_INTERVAL) {
      if (!this.#hasAcknowledged && elapsed >= ACKNOWLEDGEMENT_LIMIT) {
        console.log('[ZenthraWindow] Save check timeout reached, forcing proceed');
        break;
      }
      await new Promise((resolve) => setTimeout(resolve, CHECK_INTERVAL));
    }
    for (const remove of removers) remove();
    this.#running = undefined;
  }

  acknowledge(page: View | undefined): void {
    if (page && page === this.#running) this.#hasAcknowledged = true;
  }

  allow(page: View | undefined, allowed: boolean): void {
    if (page && page === this.#running) this.#isAllowed = allowed;
  }
}
