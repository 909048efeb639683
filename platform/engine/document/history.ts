import type { Change, Command, WhiteboardDocument } from './document.ts';

/** What one gesture or action changed, as the changes that take it back, the last one first. */
interface Step {
  author: string;
  changes: readonly Change[];
}

/** Runs every command, and takes an author's steps back and forth again. Those of the others stay. */
export class History {
  readonly #document: WhiteboardDocument;
  readonly #changed: () => void;
  #done: Step[] = [];
  #undone: Step[] = [];

  constructor(document: WhiteboardDocument, changed: () => void) {
    this.#document = document;
    this.#changed = changed;
  }

  /** Runs the commands of one gesture or action, to be taken back together. Answers whether they had an effect. */
  run(author: string, changes: readonly Change[]): boolean {
    const step = this.#apply(author, changes);
    if (!step) return false;
    this.#done.push(step);
    this.#undone = this.#undone.filter((other) => other.author !== author);
    this.#changed();
    return true;
  }

  canUndo(author: string): boolean {
    return this.#done.some((step) => step.author === author);
  }

  canRedo(author: string): boolean {
    return this.#undone.some((step) => step.author === author);
  }

  undo(author: string): boolean {
    return this.#move(author, this.#done, this.#undone);
  }

  redo(author: string): boolean {
    return this.#move(author, this.#undone, this.#done);
  }

  reset(): void {
    this.#done = [];
    this.#undone = [];
    this.#changed();
  }

  /** Steps whose objects others have deleted meanwhile have nothing left to take back: the one before goes instead. */
  #move(author: string, from: Step[], to: Step[]): boolean {
    let moved: Step | undefined;
    let wasThere = false;
    while (!moved) {
      const at = from.findLastIndex((step) => step.author === author);
      if (at < 0) break;
      wasThere = true;
      const [step] = from.splice(at, 1);
      moved = this.#apply(author, step!.changes);
    }
    if (moved) to.push(moved);
    if (wasThere) this.#changed();
    return moved !== undefined;
  }

  #apply(author: string, changes: readonly Change[]): Step | undefined {
    const time = Date.now();
    const inverses: Change[] = [];
    for (const change of changes) {
      const command: Command = { ...change, author, time };
      const inverse = this.#document.apply(command);
      if (inverse) inverses.unshift(inverse);
    }
    return inverses.length > 0 ? { author, changes: inverses } : undefined;
  }
}
