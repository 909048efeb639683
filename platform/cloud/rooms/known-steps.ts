import type { SentStep } from '#common';

export type StepName = Pick<SentStep, 'time' | 'author'>;

/**
 * The length of the changes that are known for each author and time. The pieces of a large step have the same, and only
 * some of them may be known. Names that contain both would take up four times the memory.
 */
export class KnownSteps {
  readonly #lengths = new Map<string, Map<number, number>>();

  /** Undefined if nothing is known of the step. */
  lengthOf({ author, time }: StepName): number | undefined {
    return this.#lengths.get(author)?.get(time);
  }

  /** Adds a piece. Returns the length of all that are known now. */
  add({ author, time }: StepName, length: number): number {
    const own = this.#lengths.get(author) ?? new Map<number, number>();
    const total = (own.get(time) ?? 0) + length;
    this.#lengths.set(author, own.set(time, total));
    return total;
  }

  addAll(others: KnownSteps): void {
    for (const [author, own] of others.#lengths) for (const [time, length] of own) this.add({ author, time }, length);
  }

  delete({ author, time }: StepName): void {
    const own = this.#lengths.get(author);
    own?.delete(time);
    if (own?.size === 0) this.#lengths.delete(author);
  }
}
