import type { BoardRecord, EntryField } from './record.ts';

/**
 * One change of a board, as data. Whoever gets the same changes ends with the same board, in whatever order they came and
 * however often: of two that concern the same thing the one with the later `Stamp` holds.
 */
export type Change = Put | Remove | Restore | SetField | SetEntry;

/** A new record. */
export interface Put {
  readonly type: 'put';
  readonly record: BoardRecord;
}

export interface Remove {
  readonly type: 'remove';
  readonly id: string;
}

/** A record that was removed comes back, with all that others have changed in it meanwhile. */
export interface Restore {
  readonly type: 'restore';
  readonly id: string;
}

/** One field of a record gets another value or, without a `value`, none. */
export interface SetField {
  readonly type: 'set';
  readonly id: string;
  readonly field: string;
  readonly value?: unknown;
}

/**
 * One entry of a list with ids (`entryFields`) gets a value or, without one, goes: so a wipe is added and taken back while
 * others add and take back theirs.
 */
export interface SetEntry {
  readonly type: 'entry';
  readonly id: string;
  readonly field: EntryField;
  readonly key: string;
  readonly value?: unknown;
}

/** When a change was made, and by whom. No two steps of a board have the same. */
export interface Stamp {
  /** Milliseconds since 1970; later than every step that its author had seen. */
  readonly time: number;
  readonly author: string;
}

/** All that one gesture or action changes. It is taken back whole. */
export interface Step extends Stamp {
  readonly changes: readonly Change[];
}

/** Of one step. */
export const mostChanges = 50_000;

/** Whether the first was made after the second. Everybody answers alike. */
export function isLater(one: Stamp, other: Stamp): boolean {
  return one.time > other.time || (one.time === other.time && one.author > other.author);
}

/** Records that were there from the beginning are older than every step. */
export const beginning: Stamp = { author: 'beginning', time: 1 };

/** Steps that make a board of its records. None has more changes than pass the check. */
export function stepsOf(records: readonly BoardRecord[], time: number): Step[] {
  const steps: Step[] = [];
  for (let at = 0; at < records.length; at += mostChanges) {
    const changes = records.slice(at, at + mostChanges).map((record) => ({ type: 'put', record }) as const);
    steps.push({ ...beginning, time, changes });
  }
  return steps;
}
