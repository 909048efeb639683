import type { FromRoom } from '#common';

/** A member of the room. */
interface Holder {
  send(message: FromRoom): void;
}

const maxFiles = 10_000;

/**
 * Tracks which files of a shared board the room has, and which members can upload the others. Each file is requested
 * from one member at a time, and from the next one when that fails.
 */
export class RoomFiles {
  readonly #here = new Set<string>();
  /** The members who have a file that the room lacks. It was requested from the first one. */
  readonly #holders = new Map<string, Set<Holder>>();
  readonly #tellAll: (message: FromRoom) => void;

  constructor(tellAll: (message: FromRoom) => void) {
    this.#tellAll = tellAll;
  }

  greet(holder: Holder): void {
    if (this.#here.size > 0) holder.send({ type: 'files', files: [...this.#here] });
  }

  offer(holder: Holder, files: readonly string[]): void {
    if (!Array.isArray(files)) return;
    for (const file of files) {
      const isNew = !this.#here.has(file) && isHash(file) && this.#here.size + this.#holders.size < maxFiles;
      if (!isNew && !this.#holders.has(file)) continue;
      const holders = this.#holders.get(file) ?? new Set();
      this.#holders.set(file, holders.add(holder));
      if (holders.size === 1) holder.send({ type: 'file-wanted', file });
    }
  }

  has(file: string): boolean {
    return this.#here.has(file);
  }

  arrived(file: string): void {
    this.#holders.delete(file);
    this.#here.add(file);
    this.#tellAll({ type: 'files', files: [file] });
  }

  /** To be called when a member's upload has failed. Requests the file from the next member. She may offer it again. */
  failed(holder: Holder, file: string): void {
    const holders = this.#holders.get(file);
    if (!holders?.has(holder)) return;
    const [asked] = holders;
    holders.delete(holder);
    const [next] = holders;
    if (!next) this.#holders.delete(file);
    else if (asked === holder) next.send({ type: 'file-wanted', file });
  }

  leave(holder: Holder): void {
    for (const file of [...this.#holders.keys()]) this.failed(holder, file);
  }
}

function isHash(file: unknown): file is string {
  return typeof file === 'string' && /^[\da-f]{32}$/.test(file);
}
