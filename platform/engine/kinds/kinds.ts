import type { ObjectRecord } from '../records/index.ts';
import type { Kind } from './kind.ts';

/** The kinds of object that a board can show. A page registers those that it uses, and loads no others. */
export class Kinds {
  readonly #kinds = new Map<string, Kind>();

  register<Record extends ObjectRecord>(...kinds: readonly Kind<Record>[]): void {
    for (const kind of kinds) this.#kinds.set(kind.kind, kind as unknown as Kind);
  }

  /** Returns undefined for kinds that aren't registered. Such objects stay in the document, but are invisible. */
  of(record: ObjectRecord): Kind | undefined {
    return this.#kinds.get(record.kind);
  }
}
