interface Ordered {
  readonly id: string;
  readonly order: number;
}

/** Records by their order. Two of the same order stand by their ids, so that everybody sees them alike. */
export class Sorted<Item extends Ordered> {
  readonly #items: Item[] = [];

  get all(): readonly Item[] {
    return this.#items;
  }

  /** Puts one in the place of another; either may be missing. */
  replace(before: Item | undefined, after: Item | undefined): void {
    const at = before && this.indexOf(before);
    if (at !== undefined && after && after.order === before!.order) this.#items[at] = after;
    else {
      if (at !== undefined) this.#items.splice(at, 1);
      if (after) this.#items.splice(this.#placeOf(after), 0, after);
    }
  }

  /** Where a record with this order and id stands. */
  indexOf(item: Ordered): number | undefined {
    const at = this.#placeOf(item);
    return this.#items[at]?.id === item.id ? at : undefined;
  }

  /** The first that stands no lower. */
  #placeOf(item: Ordered): number {
    let from = 0;
    let to = this.#items.length;
    // Almost every new one is the topmost.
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
