interface Ordered {
  readonly id: string;
  readonly order: number;
}

/** Records sorted by their order. Those with the same order are sorted by id, so that everybody sees the same. */
export class Sorted<Item extends Ordered> {
  readonly #items: Item[] = [];

  get all(): readonly Item[] {
    return this.#items;
  }

  /** Replaces a record. Without `before` this adds one, without `after` it removes one. */
  replace(before: Item | undefined, after: Item | undefined): void {
    const at = before && this.indexOf(before);
    if (at !== undefined && after && after.order === before!.order) this.#items[at] = after;
    else {
      if (at !== undefined) this.#items.splice(at, 1);
      if (after) this.#items.splice(this.#placeOf(after), 0, after);
    }
  }

  /** The index of the record with this order and id. */
  indexOf(item: Ordered): number | undefined {
    const at = this.#placeOf(item);
    return this.#items[at]?.id === item.id ? at : undefined;
  }

  /** The index of the first record that isn't below the given one. */
  #placeOf(item: Ordered): number {
    let from = 0;
    let to = this.#items.length;
    // Fast path: almost every new record is the topmost.
    if (to > 0 && isBelow(this.#items[to - 1]!, item)) return to;
    while (from < to) {
      const middle = (from + to) >> 1;
      if (isBelow(this.#items[middle]!, item)) from = middle + 1;
      else to = middle;
    }
    return from;
  }
}

function isBelow(one: Ordered, other: Ordered): boolean {
  return one.order < other.order || (one.order === other.order && one.id < other.id);
}
