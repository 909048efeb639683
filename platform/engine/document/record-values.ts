import type { BoardRecord } from '../records/index.ts';

/** A field of a record or, with a key, an entry of a field that is a list with ids. */
interface ValuePath {
  readonly field: string;
  readonly key?: string | undefined;
}

export function valueIn(record: BoardRecord, field: string, key?: string): unknown {
  const value = (record as unknown as Record<string, unknown>)[field];
  return key === undefined ? value : (value as Record<string, unknown> | undefined)?.[key];
}

/** Returns the record with one value replaced or, if `value` is undefined, removed. */
export function changed(
  record: BoardRecord,
  { field, key, value }: ValuePath & { readonly value?: unknown },
): BoardRecord {
  return withValue(record, field, key === undefined ? value : withEntry(record, field, key, value));
}

function withValue(record: BoardRecord, field: string, value: unknown): BoardRecord {
  const { [field as 'kind']: _, ...others } = record;
  return (value === undefined ? others : { ...record, [field]: value }) as BoardRecord;
}

/** Changes the list in place, so it must not be shared yet. */
export function setEntry(list: Record<string, unknown>, key: string, value: unknown): void {
  if (value === undefined) delete list[key];
  else list[key] = value;
}

/** An emptied list stays, because its field may be required. */
function withEntry(record: BoardRecord, field: string, key: string, value: unknown): unknown {
  const { [key]: _, ...others } = (valueIn(record, field) ?? {}) as Record<string, unknown>;
  return value === undefined ? others : { ...others, [key]: value };
}
