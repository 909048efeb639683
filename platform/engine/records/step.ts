import type { BoardRecord, EntryField } from './record.ts';

/**
 * One change of a board, as data. Everybody who receives the same changes ends up with the same board, in whatever
 * order they arrive and however often: of two changes to the same value, the one with the later `Stamp` wins.
 */
export type Change = Put | Remove | Restore | SetField | SetEntry;

/** Adds a new record. */
export interface Put {
  readonly type: 'put';
  readonly record: BoardRecord;
}

interface Remove {
  readonly type: 'remove';
  readonly id: string;
}

/** Restores a removed record, with all changes that others have made to it meanwhile. */
interface Restore {
  readonly type: 'restore';
  readonly id: string;
}

/** Sets one field of a record or, without a `value`, removes it. */
interface SetField {
  readonly type: 'set';
  readonly id: string;
  readonly field: string;
  readonly value?: unknown;
}

/**
 * Sets or removes one entry of a list with ids (`entryFields`). So one user can add a wipe or undo it while others do
 * the same with theirs.
 */
interface SetEntry {
  readonly type: 'entry';
  readonly id: string;
  readonly field: EntryField;
  readonly key: string;
  readonly value?: unknown;
}

/** When a change was made, and by whom. No two steps of a board have the same. */
export interface Stamp {
  /** Milliseconds since 1970; later than every step that its author had received. */
  readonly time: number;
  readonly author: string;
}

/** All changes of one gesture or action. They are undone together. */
export interface Step extends Stamp {
  readonly changes: readonly Change[];
}

/** Maximum number of changes in a step. */
export const maxChanges = 50_000;

/** Whether the first was made after the second. The result is the same for everybody. */
export function isLater(one: Stamp, other: Stamp): boolean {
  return one.time > other.time || (one.time === other.time && one.author > other.author);
}

/** The stamp of records that were there from the beginning. It is older than every step. */
export const beginning: Stamp = { author: 'beginning', time: 1 };

/** Steps that create a board from its records. None has more changes than the check allows. */
export function stepsOf(records: readonly BoardRecord[], time: number): Step[] {
  const steps: Step[] = [];
  for (let at = 0; at < records.length; at += maxChanges) {
    const changes = records.slice(at, at + maxChanges).map((record) => ({ type: 'put', record }) as const);
    steps.push({ ...beginning, time, changes });
  }
  return steps;
}
