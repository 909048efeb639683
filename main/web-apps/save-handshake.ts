import { pause } from '#common';
import type { View } from '#platform/shell';

const CHECK_INTERVAL = 100;
/** A page that isn't busy and hasn't responded after this time has nothing to save. */
const ACKNOWLEDGEMENT_LIMIT = 500;
/** A page that is busy for longer counts as hung. */
const BUSY_LIMIT = 10_000;

/** Waits until a page has saved. There is no time limit once the page has said that it is saving. */
export class SaveHandshake {
  #hasAcknowledged = false;
  #isAllowed = false;
  #running: View | undefined;

  /** Whether the page is saving the teacher's work, or may be about to. */
  get isSaving(): boolean {
    return this.#running !== undefined && !this.#isAllowed;
  }

  /** Calls `ask` to request the save. Resolves when the page may be closed. */
  async run(page: View, ask: () => void): Promise<void> {
    this.#running = page;
    this.#hasAcknowledged = false;
    this.#isAllowed = false;
    let isGone = false;
    let silence = 0;
    let isBusy = true;
    // After a crash or a reload the page can't respond any more.
    const removers = [page.once('destroyed', () => (isGone = true)), page.once('load-started', () => (isGone = true))];
    ask();
    // A page runs this script as soon as it isn't busy.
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
