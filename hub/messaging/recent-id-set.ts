/** The latest ids, to recognise duplicate frames. Their number is limited, so that memory doesn't grow. */
export class RecentIdSet {
  readonly #limit: number;
  /** When each id was last added, oldest first. */
  readonly #times = new Map<string, number>();

  constructor(limit = 1000) {
    this.#limit = limit;
  }

  get size(): number {
    return this.#times.size;
  }

  /** Adds an id. If it is there already, it becomes the newest. */
  add(id: string): void {
    this.#times.delete(id);
    this.#times.set(id, Date.now());
    if (this.#times.size > this.#limit) this.#times.delete(this.#times.keys().next().value as string);
  }

  has(id: string): boolean {
    return this.#times.has(id);
  }

  delete(id: string): boolean {
    return this.#times.delete(id);
  }

  /** Returns the ids, the oldest first. */
  getItems(): string[] {
    return [...this.#times.keys()];
  }

  clear(): void {
    this.#times.clear();
  }

  [Symbol.iterator](): IterableIterator<string> {
    return this.#times.keys();
  }
}
