import {
  type BoardRecord,
  type Change,
  type EntryField,
  entryFields,
  isLater,
  type ObjectRecord,
  type SlideRecord,
  type Stamp,
  type Step,
} from '../records/index.ts';
import { changed, setEntry, valueIn } from './record-values.ts';
import { Sorted } from './sorted.ts';

/** What a change did to one value: whether a record is there, a field of it, or an entry of a list in it. */
export interface Difference {
  readonly id: string;
  readonly field?: string;
  readonly key?: string;
  readonly before: unknown;
  readonly after: unknown;
}

/** A record that a step has changed, as it was and as it is; absent where it isn't there. */
export interface Effect {
  readonly before: BoardRecord | undefined;
  readonly after: BoardRecord | undefined;
}

/**
 * `isOwn` says that it was made here, and not received; `isReplacement` that the whole board took the place of the one
 * before, and that what the step puts is all there is.
 */
export type StepListener = (step: Step, effects: readonly Effect[], isOwn: boolean, isReplacement: boolean) => void;

/** What is known of a record. */
interface Cell {
  /** The newest values, also while the record isn't there. Its kind is empty until the record itself has come. */
  record: BoardRecord;
  /** Whether it was last put or restored, or removed; and when. */
  isWanted: boolean;
  existence?: Stamp;
  /** When it was put. Every value that has no stamp of its own is from then. */
  base?: Stamp;
  readonly stamps: Map<string, Stamp>;
}

/**
 * Everything on a board, and the only way in which it changes: steps. It remembers of every value when it was last set, so
 * all who got the same steps have the same board, whatever way these took. Removed records stay known, for one may come back.
 */
export class BoardDocument {
  readonly #author: string;
  readonly #failed: (error: unknown) => void;
  readonly #cells = new Map<string, Cell>();
  readonly #objects = new Map<string, Sorted<ObjectRecord>>();
  readonly #slides = new Sorted<SlideRecord>();
  readonly #listeners = new Set<StepListener>();
  /** Lists with ids that were copied for the step at work: nobody has seen them, so it may go on changing them. */
  readonly #ownLists = new Set<unknown>();
  /** Milliseconds since 1970. Those who share a board go by one clock. */
  clock: () => number = Date.now;
  #time = 0;
  #topOrder = 0;

  /** `failed` is told of a listener that fails; the others are told of the step all the same. */
  constructor(author: string, failed: (error: unknown) => void) {
    this.#author = author;
    this.#failed = failed;
  }

  /** From the first to the last. */
  get slides(): readonly SlideRecord[] {
    return this.#slides.all;
  }

  /** What lies on a slide, from the lowest to the topmost. */
  objects(slide: string): readonly ObjectRecord[] {
    return this.#objects.get(slide)?.all ?? [];
  }

  record(id: string): BoardRecord | undefined {
    const cell = this.#cells.get(id);
    return cell && isThere(cell) ? cell.record : undefined;
  }

  /** All records that are there. */
  get records(): BoardRecord[] {
    return [...this.#cells.values()].filter(isThere).map(({ record }) => record);
  }

  /** The kind of a record, also of one that was removed. */
  kindOf(id: string): string | undefined {
    return this.#cells.get(id)?.record.kind || undefined;
  }

  /** The order of the topmost object that there has ever been. */
  get topOrder(): number {
    return this.#topOrder;
  }

  /** When the newest step was made. Its author's clock may have been wrong. */
  get time(): number {
    return this.#time;
  }

  subscribe(listener: StepListener): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  /** Makes a step of changes that were made here. Answers what it changed. */
  run(changes: readonly Change[]): Difference[] {
    if (changes.length === 0) return [];
    this.#time = Math.max(this.clock(), this.#time + 1);
    return this.#apply({ time: this.#time, author: this.#author, changes }, true);
  }

  /** Takes in a step that was made elsewhere, or here before. It must have passed the check. */
  receive(step: Step): void {
    this.#time = Math.max(step.time, this.#time);
    this.#apply(step, false);
  }

  /** Forgets the whole board, and has another one instead. Everybody hears of it as one step. */
  replace(steps: readonly Step[]): void {
    const before = new Map<string, BoardRecord | undefined>(this.records.map((record) => [record.id, record]));
    this.#cells.clear();
    for (const step of steps) {
      this.#time = Math.max(step.time, this.#time);
      this.#takeIn(step, before);
    }
    const { time, author } = steps.at(-1) ?? { time: this.#time, author: this.#author };
    this.#tell({ time, author, changes: steps.flatMap(({ changes }) => changes) }, false, before, true);
  }

  /** Whatever anybody needs to have this board too, as steps that can be received in any order. */
  steps(): Step[] {
    const steps = new Map<string, Step & { changes: Change[] }>();
    const add = ({ time, author }: Stamp, change: Change) => {
      const name = `${time} ${author}`;
      const step = steps.get(name);
      if (step) step.changes.push(change);
      else steps.set(name, { time, author, changes: [change] });
    };
    for (const { record, isWanted, existence, base, stamps } of this.#cells.values()) {
      const { id } = record;
      const set = (name: string, stamp: Stamp) => {
        const [field, key] = name.split('/') as [EntryField, string?];
        const value = valueIn(record, field, key);
        add(stamp, key === undefined ? { type: 'set', id, field, value } : { type: 'entry', id, field, key, value });
      };
      // The record goes with its newest values, so none of them may be older than it says.
      const oldest = base && [...stamps.values()].reduce((one, other) => (isLater(one, other) ? other : one), base);
      if (oldest) add(oldest, { type: 'put', record });
      for (const [name, stamp] of stamps) set(name, stamp);
      if (base && oldest !== base) for (const name of namesOf(record)) if (!stamps.has(name)) set(name, base);
      if (existence && existence !== oldest) add(existence, { type: isWanted ? 'restore' : 'remove', id });
    }
    return [...steps.values()];
  }

  /** Whether a record is there, or what one of its values is. */
  read({ id, field, key }: Pick<Difference, 'id' | 'field' | 'key'>): unknown {
    const cell = this.#cells.get(id);
    if (field === undefined) return cell !== undefined && isThere(cell);
    return cell && valueIn(cell.record, field, key);
  }

  #apply(step: Step, isOwn: boolean): Difference[] {
    const before = new Map<string, BoardRecord | undefined>();
    const differences = this.#takeIn(step, before);
    this.#tell(step, isOwn, before);
    return differences;
  }

  /** `before` gets every record that the step is about, as it was. */
  #takeIn(step: Step, before: Map<string, BoardRecord | undefined>): Difference[] {
    // Of one step the later changes hold, so each step has a stamp object of its own, and none is taken in twice.
    const stamp = { time: step.time, author: step.author };
    return step.changes.flatMap((change) => {
      const id = change.type === 'put' ? change.record.id : change.id;
      if (!before.has(id)) before.set(id, this.record(id));
      return this.#change(id, change, stamp);
    });
  }

  /** Whoever keeps or sends steps needs those too that changed nothing to be seen. */
  #tell(
    step: Step,
    isOwn: boolean,
    records: ReadonlyMap<string, BoardRecord | undefined>,
    isReplacement = false,
  ): void {
    const effects: Effect[] = [];
    this.#ownLists.clear();
    for (const [id, before] of records) {
      const after = this.record(id);
      if (after === before) continue;
      this.#sort(before, after);
      effects.push({ before, after });
    }
    for (const listener of this.#listeners) {
      try {
        listener(step, effects, isOwn, isReplacement);
      } catch (error) {
        this.#failed(error);
      }
    }
  }

  #change(id: string, change: Change, stamp: Stamp): Difference[] {
    let cell = this.#cells.get(id);
    if (!cell) {
      cell = { record: { kind: '', id }, isWanted: false, stamps: new Map() };
      this.#cells.set(id, cell);
    }
    if (change.type === 'set' || change.type === 'entry') {
      const key = change.type === 'entry' ? change.key : undefined;
      const differences = this.#set(cell, stamp, change.value, change.field, key);
      return isThere(cell) ? differences : [];
    }
    const before = isThere(cell);
    if (change.type === 'put') this.#put(cell, stamp, change.record);
    if (!cell.existence || holds(stamp, cell.existence)) {
      cell.existence = stamp;
      cell.isWanted = change.type !== 'remove';
    }
    const after = isThere(cell);
    return before === after ? [] : [{ id, before, after }];
  }

  #put(cell: Cell, stamp: Stamp, record: BoardRecord): void {
    if (cell.stamps.size === 0 && !cell.base) {
      cell.record = record;
      cell.base = stamp;
      return;
    }
    // It is known already, or single values of it came first.
    cell.base ??= stamp;
    if (cell.record.kind === '') cell.record = { ...cell.record, kind: record.kind };
    for (const name of namesOf(record)) {
      const [field, key] = name.split('/') as [string, string?];
      this.#set(cell, stamp, valueIn(record, field, key), field, key);
    }
  }

  #set(cell: Cell, stamp: Stamp, value: unknown, field: string, key?: string): Difference[] {
    const { record, stamps, base } = cell;
    const name = key === undefined ? field : `${field}/${key}`;
    const before = valueIn(record, field, key);
    const last = stamps.get(name) ?? (before === undefined ? undefined : base);
    if (last && !holds(stamp, last)) return [];
    stamps.set(name, stamp);
    if (before === value) return [];
    const list = valueIn(record, field);
    if (key !== undefined && this.#ownLists.has(list)) setEntry(list as Record<string, unknown>, key, value);
    else {
      cell.record = changed(record, { field, key, value });
      if (key !== undefined) this.#ownLists.add(valueIn(cell.record, field));
    }
    return [{ id: record.id, field, ...(key !== undefined && { key }), before, after: value }];
  }

  #sort(before: BoardRecord | undefined, after: BoardRecord | undefined): void {
    if (before?.kind === 'slide' || after?.kind === 'slide') {
      this.#slides.replace(before as SlideRecord | undefined, after as SlideRecord | undefined);
    }
    const [was, is] = [before, after].map((record) => (record && isObject(record) ? record : undefined));
    if (was && was.slide !== is?.slide) this.#objects.get(was.slide)?.replace(was, undefined);
    if (!is) return;
    this.#topOrder = Math.max(this.#topOrder, is.order);
    let objects = this.#objects.get(is.slide);
    if (!objects) {
      objects = new Sorted();
      this.#objects.set(is.slide, objects);
    }
    objects.replace(was?.slide === is.slide ? was : undefined, is);
  }
}

/** What lies on a slide has an order there. A recording belongs to a slide, but doesn't lie on it. */
export function isObject(record: BoardRecord): record is ObjectRecord {
  return 'slide' in record && 'order' in record;
}

function isThere({ isWanted, record }: Cell): boolean {
  return isWanted && record.kind !== '';
}

/** Whether a change holds against an earlier one of the same value. */
function holds(stamp: Stamp, last: Stamp): boolean {
  return stamp === last || isLater(stamp, last);
}

/** The names of all values that have a stamp: of each field, or of each entry of a list. */
function namesOf(record: BoardRecord): string[] {
  return Object.entries(record).flatMap(([field, value]) => {
    if (field === 'kind' || field === 'id') return [];
    return entryFields.includes(field as EntryField) ? Object.keys(value).map((key) => `${field}/${key}`) : field;
  });
}
