import { type BoardRecord, type EntryField, entryFields } from './record.ts';
import type { Change, Put, Step } from './step.ts';

/** In characters. */
const usualLength = 1024 * 1024;

/**
 * Steps that do together what one does, each small enough to be sent. They have one stamp, so what one of them has set no other
 * may set again: all that concerns a record stays together, unless it is a single list that is so long.
 */
export function splitStep(step: Step): Step[] {
  if (lengthOf(step) <= usualLength) return [step];
  const pieces: Change[][] = [];
  let room = 0;
  for (const changes of byRecord(step.changes).flatMap(splitChanges)) {
    const length = lengthOf(changes);
    if (length > room) {
      pieces.push([]);
      room = usualLength;
    }
    pieces.at(-1)!.push(...changes);
    room -= length;
  }
  return pieces.map((changes) => ({ ...step, changes }));
}

function byRecord(changes: readonly Change[]): Change[][] {
  const groups = new Map<string, Change[]>();
  for (const change of changes) {
    const id = change.type === 'put' ? change.record.id : change.id;
    const group = groups.get(id);
    if (group) group.push(change);
    else groups.set(id, [change]);
  }
  return [...groups.values()];
}

/** Only its lists make a record large, and each of their entries can come by itself. */
function splitChanges(changes: readonly Change[]): (readonly Change[])[] {
  const [put, ...others] = changes;
  const isOnePut = put?.type === 'put' && others.every(({ type }) => type === 'set' || type === 'entry');
  if (!isOnePut || lengthOf(changes) <= usualLength) return [changes];
  const record = withChanges(put, others);
  const fields = entryFields.filter((field) => record[field] !== undefined);
  const bare = { ...record, ...Object.fromEntries(fields.map((field) => [field, {}])) };
  return [
    [{ type: 'put', record: bare }],
    ...fields.flatMap((field) =>
      Object.entries(record[field]!).map(([key, value]): Change[] => [
        { type: 'entry', id: record.id, field, key, value },
      ]),
    ),
  ];
}

type Lists = Partial<Record<EntryField, Readonly<Record<string, unknown>>>>;

/** The record as it is after the whole step. */
function withChanges({ record }: Put, changes: readonly Change[]): BoardRecord & Lists {
  const values = { ...record } as BoardRecord & Record<string, unknown>;
  for (const change of changes) {
    if (change.type === 'set') values[change.field] = change.value;
    if (change.type === 'entry') {
      values[change.field] = { ...(values[change.field] as object), [change.key]: change.value };
    }
  }
  return JSON.parse(JSON.stringify(values));
}

function lengthOf(value: unknown): number {
  return JSON.stringify(value).length;
}
