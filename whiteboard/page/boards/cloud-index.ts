import { isRecord } from '#common';
import { sanitizeNameString } from '#whiteboard';
import type { KeptBoard } from './journal.ts';
import { checkVersion } from './version.ts';

/** A browser that keeps boards, as the others of the same teacher know it. */
export interface Computer {
  readonly id: string;
  /** What a teacher would call it: its system and the program. */
  readonly name: string;
}

/** What one computer tells the others of the boards that it has put into the cloud. */
export interface CloudIndex {
  readonly computer: Computer;
  readonly boards: readonly KeptBoard[];
}

/** Nobody has more boards, and nobody could look through them. */
const mostBoards = 10_000;

/** Whoever changes what older pages can't read gives it the next number. */
const form = 1;

export function writeIndex({ computer, boards }: CloudIndex): Blob {
  const entries = boards.map(({ id, name, version, changedAt, isEmpty }) => ({
    id,
    name,
    version,
    changedAt,
    isEmpty,
  }));
  return new Blob([JSON.stringify({ form, name: computer.name, boards: entries })]);
}

/** What isn't as it should be is left out: another version of the page, or anybody with the keys, may have written it. */
export function readIndex(id: string, text: string): CloudIndex {
  const content: unknown = JSON.parse(text);
  const { name, boards } = isRecord(content) && content.form === form ? content : {};
  const entries = Array.isArray(boards) ? boards.slice(0, mostBoards) : [];
  return {
    computer: { id, name: typeof name === 'string' ? name.slice(0, 100) : '' },
    boards: entries.flatMap((entry) => readEntry(entry) ?? []),
  };
}

function readEntry(entry: unknown): KeptBoard | undefined {
  if (!isRecord(entry)) return;
  const { id, name, version, changedAt, isEmpty } = entry;
  if (typeof id !== 'string' || !/^[\w-]{1,64}$/.test(id) || typeof name !== 'string') return;
  if (typeof changedAt !== 'number' || !Number.isFinite(changedAt)) return;
  return {
    id,
    name: sanitizeNameString(name),
    version: checkVersion(version),
    changedAt,
    isEmpty: isEmpty === true,
    files: [],
  };
}
