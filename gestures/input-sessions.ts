/*
 * Records the press, the latest input and the release of each pointer in a gesture. `start`,
 * `update` and `end` all go through `#store`, which replaces the pointer's session with a new
 * object, so one that was handed out earlier doesn't change. The lists are computed from the map
 * at each call, while the maximum and the last input are stored separately and survive `delete`
 * and `clear`.
 */
import type { PointerInput } from './pointer-input.ts';

/** A gesture's data about one pointer. The pointer is active until there is an `end`. */
export interface InputSession {
  readonly pointerId: number;
  /** Undefined if the gesture hasn't received the press. */
  readonly start?: PointerInput;
  readonly recent?: PointerInput;
  readonly end?: PointerInput;
  /**
   * Time from the press to the release, or to the latest input while there is no release. Without
   * a press it counts from 0, so an input at 500 gives 500.
   */
  readonly duration: number;
}

/** The pointers of a gesture, in the order in which they were first added. */
export class InputSessions {
  readonly #sessions = new Map<number, InputSession>();
  #maxActive = 0;
  #last: PointerInput | undefined;

  get allIds(): number[] {
    return [...this.#sessions.keys()];
  }

  get activeIds(): number[] {
    return this.active.map((session) => session.pointerId);
  }

  get size(): number {
    return this.#sessions.size;
  }

  get values(): InputSession[] {
    return [...this.#sessions.values()];
  }

  get active(): InputSession[] {
    return this.values.filter((session) => !session.end);
  }

  get completed(): InputSession[] {
    return this.values.filter((session) => session.end);
  }

  get activeCount(): number {
    let count = 0;
    for (const session of this.#sessions.values()) if (!session.end) count++;
    return count;
  }

  get completedCount(): number {
    return this.size - this.activeCount;
  }

  /** Maximum number of pointers that were active at the same time so far. */
  get maxActiveCount(): number {
    return this.#maxActive;
  }

  get last(): PointerInput | undefined {
    return this.#last;
  }

  getActiveRecentInput(): PointerInput[] {
    const inputs: PointerInput[] = [];
    for (const { end, recent } of this.#sessions.values()) if (!end && recent) inputs.push(recent);
    return inputs;
  }

  get(pointerId: number): InputSession | undefined {
    return this.#sessions.get(pointerId);
  }

  has(pointerId: number): boolean {
    return this.#sessions.has(pointerId);
  }

  delete(pointerId: number): boolean {
    return this.#sessions.delete(pointerId);
  }

  clear(): void {
    this.#sessions.clear();
  }

  /**
   * Drops an earlier `end`, so a pointer that is pressed again becomes active again.
   */
  start(input: PointerInput): InputSession {
    return this.#store(input, input, undefined);
  }

  /**
   * A pointer that wasn't known gets a completed session without a `start`.
   */
  end(input: PointerInput): InputSession {
    return this.#store(input, this.get(input.pointerId)?.start, input);
  }

  /**
   * After the release, only `recent` changes: the pointer stays completed and its duration stays
   * the same.
   */
  update(input: PointerInput): InputSession {
    const session = this.get(input.pointerId);
    return this.#store(input, session?.start, session?.end);
  }

  #store(recent: PointerInput, start: PointerInput | undefined, end: PointerInput | undefined): InputSession {
    const { pointerId } = recent;
    const duration = (end ?? recent).timeStamp - (start?.timeStamp ?? 0);
    const session: InputSession = { pointerId, start, recent, end, duration };
    // Replacing a session keeps the pointer's place in the order. A pointer that was deleted
    // before goes to the end.
    this.#sessions.set(pointerId, session);
    // Must follow the change to the map, so that the new session is counted.
    this.#maxActive = Math.max(this.#maxActive, this.activeCount);
    this.#last = recent;
    return session;
  }
}
