import type { Point } from '#common';
import { type Box, boxesOverlap } from '../boxes.ts';
import { Sorted } from '../document/sorted.ts';
import type { Kinds } from '../kinds/kinds.ts';
import type { ObjectRecord } from '../records/index.ts';
import { Item } from './item.ts';

/** The visible objects of a slide: an item for every object of a known kind, from bottom to top. */
export class Scene {
  /** Changes with every change of the scene. */
  version = 0;
  readonly #kinds: Kinds;
  readonly #items = new Sorted<Item>();
  readonly #byId = new Map<string, Item>();
  /** Number of items of each kind. */
  readonly #counts = new Map<string, number>();
  /** The parent group of each group, if any. */
  readonly #groups = new Map<string, string | undefined>();

  constructor(kinds: Kinds, objects: readonly ObjectRecord[]) {
    this.#kinds = kinds;
    for (const object of objects) this.replace(undefined, object);
  }

  get items(): readonly Item[] {
    return this.#items.all;
  }

  item(id: string): Item | undefined {
    return this.#byId.get(id);
  }

  /** Updates an object. Returns its items before and after, if any. */
  replace(before: ObjectRecord | undefined, after: ObjectRecord | undefined): [Item | undefined, Item | undefined] {
    this.version++;
    if (before?.kind === 'group') this.#groups.delete(before.id);
    if (after?.kind === 'group') this.#groups.set(after.id, after.group);
    const was = before && this.#byId.get(before.id);
    const kind = after && this.#kinds.of(after);
    const is = kind && new Item(after, kind, was);
    this.#items.replace(was, is);
    if (was) this.#byId.delete(was.id);
    if (is) this.#byId.set(is.id, is);
    if (was) this.#counts.set(was.record.kind, this.#counts.get(was.record.kind)! - 1);
    if (is) this.#counts.set(is.record.kind, (this.#counts.get(is.record.kind) ?? 0) + 1);
    return [was, is];
  }

  has(kind: string): boolean {
    return (this.#counts.get(kind) ?? 0) > 0;
  }

  /** The outermost group that an object belongs to. */
  topGroupOf({ group }: ObjectRecord): string | undefined {
    let top = group !== undefined && this.#groups.has(group) ? group : undefined;
    // Groups may form a cycle, if two users put two groups into each other at the same time.
    for (let depth = 0; depth < 16 && top !== undefined; depth++) {
      const next = this.#groups.get(top);
      if (next === undefined || !this.#groups.has(next)) break;
      top = next;
    }
    return top;
  }

  /** An object with all others of its group. */
  unitOf(item: Item): readonly Item[] {
    const group = this.topGroupOf(item.record);
    return group === undefined ? [item] : this.items.filter(({ record }) => this.topGroupOf(record) === group);
  }

  within(box: Box): Item[] {
    return this.items.filter((item) => boxesOverlap(item.box, box));
  }

  /** The topmost item at a point that `accepts` allows. */
  at(place: Point, reach: number, accepts: (item: Item) => boolean = () => true): Item | undefined {
    return this.items.findLast((item) => item.hits(place, reach) && accepts(item));
  }
}
