import type { BoardRecord, Change, FileHash } from '../records/index.ts';

/**
 * Hashes of all files that records refer to: in pictures, in sounds, and in what a recording plays. Drawn lines refer to
 * none, and large boards have thousands.
 */
export function filesNamedBy(records: Iterable<unknown>): Set<FileHash> {
  const found = new Set<FileHash>();
  const look = (value: unknown): void => {
    if (typeof value === 'string') {
      if (value.length === 32 && /^[\da-f]+$/.test(value)) found.add(value);
    } else if (Array.isArray(value)) {
      if (typeof value[0] !== 'number') value.forEach(look);
    } else if (typeof value === 'object' && (value as BoardRecord | null)?.kind !== 'stroke') {
      for (const name in value) look(value[name as keyof typeof value]);
    }
  };
  for (const record of records) if ((record as BoardRecord).kind !== 'file') look(record);
  return found;
}

/** Hashes of all files that changes make records refer to. */
export function filesNamedByChanges(changes: readonly Change[]): Set<FileHash> {
  return filesNamedBy(changes.map((change) => (change.type === 'put' ? change.record : { ...change, id: undefined })));
}
