import { maxRoomClients } from '#common';

/** How much each guest has added to something of limited size: a room's board, or its files. */
export class Shares {
  readonly #members: ReadonlyMap<string, unknown>;
  readonly #limit: number;
  readonly #maxOwn: number;
  /** By client id. */
  readonly #added = new Map<string, number>();

  /** `members` are those who are in the room now, by client id. `maxOwn`: maximum for each guest. */
  constructor(members: ReadonlyMap<string, unknown>, limit: number, maxOwn: number) {
    this.#members = members;
    this.#limit = limit;
    this.#maxOwn = maxOwn;
  }

  /**
   * Whether a guest may add something of this size. `total` is the size of everything together, including that. A guest
   * who fills the room is stopped before those who have added little. A small share stays free for each member, so that
   * nobody can use up all by joining again and again.
   */
  mayAdd(client: string, size: number, total: number): boolean {
    const share = this.#limit / (2 * maxRoomClients);
    const own = this.#of(client) + size;
    if (own > this.#maxOwn) return false;
    const others = [...this.#members.keys()].filter((id) => id !== client);
    const reserved = others.reduce((sum, id) => sum + Math.max(0, share - this.#of(id)), 0);
    return this.#limit - total >= Math.max(reserved, own > share ? own : 0);
  }

  /** Counts what a guest has added or, with a negative size, what was removed again. */
  count(client: string, size: number): void {
    this.#added.set(client, this.#of(client) + size);
  }

  /** Called when everything together has become smaller. Nobody can have added more than that. */
  shrink(total: number): void {
    for (const [client, size] of this.#added) this.#added.set(client, Math.min(size, total));
  }

  #of(client: string): number {
    return this.#added.get(client) ?? 0;
  }
}
