import type { Change, EntryField } from '../records/index.ts';
import { isSame } from '../values.ts';
import type { BoardDocument, Difference } from './document.ts';

/** Steps that can be taken back. */
const longest = 500;

interface Entry {
  readonly differences: readonly Difference[];
  /** The session that the step belongs to, if it is one of several that are taken back together. */
  readonly session: string | undefined;
}

/**
 * Takes one person's steps back and forth again. A value comes back only where it still is as the step left it: what
 * others have made of it since stays.
 */
export class History {
  readonly #document: BoardDocument;
  readonly #changed: () => void;
  #done: Entry[] = [];
  #undone: Entry[] = [];

  constructor(document: BoardDocument, changed: () => void) {
    this.#document = document;
    this.#changed = changed;
  }

  /**
   * Runs the changes of one gesture or action. Steps in a row with the same `session` are taken back as one, as the letters
   * of a text are. Answers whether anything changed.
   */
  run(changes: readonly Change[], session?: string): boolean {
    const differences = this.#document.run(changes);
    if (differences.length === 0) return false;
    const last = this.#done.at(-1);
    if (session !== undefined && last?.session === session && this.#undone.length === 0) {
      this.#done[this.#done.length - 1] = { session, differences: joined([...last.differences, ...differences]) };
    } else {
      this.#done.push({ session, differences: joined(differences) });
      if (this.#done.length > longest) this.#done.shift();
    }
    this.#undone = [];
    this.#changed();
    return true;
  }

  get canUndo(): boolean {
    return this.#done.length > 0;
  }

  get canRedo(): boolean {
    return this.#undone.length > 0;
  }

  undo(): boolean {
    return this.#move(this.#done, this.#undone);
  }

  redo(): boolean {
    return this.#move(this.#undone, this.#done);
  }

  reset(): void {
    this.#done = [];
    this.#undone = [];
    this.#changed();
  }

  /** A step of which nothing is left to take back is passed over: the one before goes instead. */
  #move(from: Entry[], to: Entry[]): boolean {
    if (from.length === 0) return false;
    let differences: readonly Difference[] = [];
    while (differences.length === 0 && from.length > 0) {
      differences = this.#document.run(this.#reversed(from.pop()!.differences));
    }
    if (differences.length > 0) to.push({ differences: joined(differences), session: undefined });
    this.#changed();
    return differences.length > 0;
  }

  #reversed(differences: readonly Difference[]): Change[] {
    const isLeft = (difference: Difference) => isSame(this.#document.read(difference), difference.after);
    return differences.filter(isLeft).reverse().map(reverse);
  }
}

function reverse({ id, field, key, before }: Difference): Change {
  if (field === undefined) return { type: before ? 'restore' : 'remove', id };
  if (key === undefined) return { type: 'set', id, field, value: before };
  return { type: 'entry', id, field: field as EntryField, key, value: before };
}

/** Of several differences of one value the first knows how it was, and the last how it is. */
function joined(differences: readonly Difference[]): Difference[] {
  const byValue = new Map<string, Difference>();
  for (const difference of differences) {
    const { id, field = '', key = '' } = difference;
    const name = `${id}/${field}/${key}`;
    const first = byValue.get(name);
    byValue.set(name, first ? { ...difference, before: first.before } : difference);
  }
  return [...byValue.values()];
}
