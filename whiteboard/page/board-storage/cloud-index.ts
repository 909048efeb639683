import { isRecord, normalizeRoomCode } from '#common';
import { sanitizeNameString } from '#whiteboard';
import type { KeptBoard } from './journal.ts';
import { checkVersion } from './version.ts';

/** A browser with boards of the teacher's. */
export interface Computer {
  readonly id: string;
  /** A name that the teacher recognises: the system and the browser. */
  readonly name: string;
}

/** A board in that list. */
export interface IndexedBoard extends KeptBoard {
  /** The join code, while the board is shared from this computer. */
  readonly code?: string | undefined;
}

/** A computer's list of the boards that it has uploaded. */
export interface CloudIndex {
  readonly computer: Computer;
  readonly boards: readonly IndexedBoard[];
}

/** Maximum number of boards of a computer that are read. */
const maxBoards = 10_000;

/** The version of the format. Increase it for changes that older pages can't read. */
const form = 1;

export function writeIndex({ computer, boards }: CloudIndex): Blob {
  const entries = boards.map(({ id, name, version, changedAt, isEmpty, code }) => ({
    id,
    name,
    version,
    changedAt,
    isEmpty,
    code,
  }));
  return new Blob([JSON.stringify({ form, name: computer.name, boards: entries })]);
}

/**
 * Reads an index and leaves out invalid entries. Another version of the page may have written it, or anybody with the
 * keys.
 */
export function readIndex(id: string, text: string): CloudIndex {
  const content: unknown = JSON.parse(text);
  const { name, boards } = isRecord(content) && content.form === form ? content : {};
  const entries = Array.isArray(boards) ? boards.slice(0, maxBoards) : [];
  return {
    computer: { id, name: typeof name === 'string' ? name.slice(0, 100) : '' },
    boards: entries.flatMap((entry) => readEntry(entry) ?? []),
  };
}

function readEntry(entry: unknown): IndexedBoard | undefined {
  if (!isRecord(entry)) return;
  const { id, name, version, changedAt, isEmpty, code } = entry;
  if (typeof id !== 'string' || !/^[\w-]{1,64}$/.test(id) || typeof name !== 'string') return;
  if (typeof changedAt !== 'number' || !Number.isFinite(changedAt)) return;
  return {
    id,
    name: sanitizeNameString(name),
    version: checkVersion(version),
    changedAt,
    isEmpty: isEmpty === true,
    files: [],
    code: typeof code === 'string' ? normalizeRoomCode(code.slice(0, 20)) : undefined,
  };
}
