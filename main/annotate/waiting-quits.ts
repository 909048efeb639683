import type { AnnotateActivity } from '#bridge';

/** So long Annotate's page may take to ask the teacher. One that has crashed or hangs keeps nobody from quitting. */
const PATIENCE = 5000;

/** Quits that the teacher has chosen, while she decides what becomes of her ink. */
export class WaitingQuits {
  #quits: (() => void)[] = [];
  #isAsked = false;
  #patience: ReturnType<typeof setTimeout> | undefined;

  /** The page is asked once more for every quit, and has to answer anew. */
  add(quit: () => void): void {
    this.#quits.push(quit);
    clearTimeout(this.#patience);
    this.#patience = setTimeout(() => {
      console.warn('Annotate has not asked about the ink, and the suite quits without it');
      this.goOn();
    }, PATIENCE);
  }

  /** Who draws on after the question has stood stays. Before, she only has her ink back from behind the mini bar. */
  follow(activity: AnnotateActivity): void {
    if (activity === 'deciding') {
      this.#isAsked = this.#quits.length > 0;
      clearTimeout(this.#patience);
    } else if (this.#isAsked) this.callOff();
  }

  goOn(): void {
    for (const quit of this.callOff()) quit();
  }

  /** Answers what has waited. */
  callOff(): readonly (() => void)[] {
    clearTimeout(this.#patience);
    this.#isAsked = false;
    return this.#quits.splice(0);
  }
}
