import type { AnnotateActivity } from '#bridge';

/** Quits that wait while the teacher decides about her ink. */
export class WaitingQuits {
  #quits: (() => void)[] = [];
  #isAsked = false;

  add(quit: () => void): void {
    this.#quits.push(quit);
  }

  /**
   * Cancels the quits if the teacher goes on drawing after she was asked. Before that, the activity only means that the
   * ink is visible again.
   */
  follow(activity: AnnotateActivity): void {
    if (activity === 'deciding') this.#isAsked = this.#quits.length > 0;
    else if (this.#isAsked) this.callOff();
  }

  /** Cancels all waiting quits and returns them. */
  callOff(): readonly (() => void)[] {
    this.#isAsked = false;
    return this.#quits.splice(0);
  }
}
