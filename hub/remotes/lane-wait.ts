/*
 * Turns a request that is answered later into a promise, which a lane, a timer, an abort signal or
 * the owner may settle. Settling also runs the removers, which stop the timer, detach from the
 * signal and notify the owner.
 */
import type { Remover } from '#common';
import type { ByteLane } from './byte-lane.ts';
import { startTimer } from './quiet-timer.ts';

/** A pending request for a lane. It is settled once: with the lane, or with the reason why there is none. */
export class LaneWait {
  readonly label: string;
  readonly lane: Promise<ByteLane>;
  readonly #removers: Remover[];
  #settled = false;
  #resolve!: (lane: ByteLane) => void;
  #reject!: (reason: Error) => void;

  constructor(label: string, onSettled: () => void) {
    this.label = label;
    this.#removers = [onSettled];
    this.lane = new Promise((resolve, reject) => {
      this.#resolve = resolve;
      this.#reject = reject;
    });
  }

  failAfter(milliseconds: number, message: string): void {
    // An aborted signal may have failed the wait already, and a timer started now would have no
    // one to stop it.
    if (this.#settled) return;
    this.#removers.push(startTimer(milliseconds, () => this.fail(message)));
  }

  failOn(signal: AbortSignal, message: string): void {
    const abort = () => this.fail(message);
    // A signal that is already aborted doesn't send its event again.
    if (signal.aborted) {
      abort();
      return;
    }
    signal.addEventListener('abort', abort, { once: true });
    this.#removers.push(() => signal.removeEventListener('abort', abort));
  }

  succeed(lane: ByteLane): void {
    this.#settle();
    this.#resolve(lane);
  }

  fail(message: string): void {
    this.#settle();
    this.#reject(new Error(message));
  }

  #settle(): void {
    this.#settled = true;
    for (const remove of this.#removers.splice(0)) remove();
  }
}
