import type { AnnotateActivity } from '#bridge';

/** Quits that the teacher has chosen, while she decides what becomes of her ink. */
export class WaitingQuits {
  #quits: (() => void)[] = [];
  #isAsked = false;

  add(quit: () => void): void {
    this.#quits.push(quit);
  }

  /** Who draws on after the question has stood stays. Before, she only has her ink back from behind the mini bar. */
  follow(activity: AnnotateActivity): void {
    if (activity === 'deciding') this.#isAsked = this.#quits.length > 0;
    else if (this.#isAsked) this.callOff();
  }

  /** Answers what has waited. */
  callOff(): readonly (() => void)[] {
    this.#isAsked = false;
    return this.#quits.splice(0);
  }
}
