import { pause } from '#common';
import type { View } from '#platform/shell';

const CHECK_INTERVAL = 100;
/** A page that could answer, and hasn't by then, has nothing to save. */
const ACKNOWLEDGEMENT_LIMIT = 500;
/** A page that is busy for longer is past answering. */
const BUSY_LIMIT = 10_000;

/** Waits until a page has saved. Once it has said that it is saving, it has all the time that it needs. */
export class SaveHandshake {
  #hasAcknowledged = false;
  #isAllowed = false;
  #running: View | undefined;

  /** The page is saving the teacher's work, or has not come to it yet. */
  get isSaving(): boolean {
    return this.#running !== undefined && !this.#isAllowed;
  }

  /** `ask` tells the page; resolves when it may go. */
  async run(page: View, ask: () => void): Promise<void> {
    this.#running = page;
    this.#hasAcknowledged = false;
    this.#isAllowed = false;
    let isGone = false;
    let silence = 0;
    let isBusy = true;
    // A page that breaks off, or loads anew, can't answer any more.
    const removers = [page.once('destroyed', () => (isGone = true)), page.once('load-started', () => (isGone = true))];
    ask();
    // Every page answers this script as soon as it isn't busy.
    const hasTime = () => {
      if (isBusy) silence = 0;
      isBusy = false;
    };
    page.run('true').then(hasTime, hasTime);
    while (!this.#isAllowed && !isGone && !page.destroyed) {
      if (!this.#hasAcknowledged && silence >= (isBusy ? BUSY_LIMIT : ACKNOWLEDGEMENT_LIMIT)) {
        console.log('[ZenthraWindow] Save check timeout reached, forcing proceed');
        break;
      }
      await pause(CHECK_INTERVAL);
      silence += CHECK_INTERVAL;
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
