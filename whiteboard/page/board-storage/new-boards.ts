import type { ProjectContext } from '#platform/engine';
import type { SavedBoard } from '#platform/engine/file';
import { type BoardRecord, type ProjectRecord, projectId, type SlideRecord } from '#platform/engine/records';
import { sanitizeNameString } from '#whiteboard';
import type { KeptBoard } from './journal.ts';
import { checkVersion } from './version.ts';

export function newBoard(): KeptBoard {
  return { id: crypto.randomUUID(), name: '', version: {}, changedAt: Date.now(), isEmpty: true, files: [] };
}

/**
 * Makes a new board for content from elsewhere, with its name and version. Without a version, it counts as a board that
 * no other computer has.
 */
export function boardFrom({ name, version }: { name?: unknown; version?: unknown } = {}): KeptBoard {
  const board = newBoard();
  const noted = checkVersion(version);
  return {
    ...board,
    name: typeof name === 'string' ? sanitizeNameString(name) : '',
    version: Object.keys(noted).length > 0 ? noted : { [board.id]: 1 },
    isEmpty: false,
  };
}

/** An empty board of the same size as the open one. */
export function emptyBoard(project: ProjectContext): SavedBoard {
  const { initialSize } = project.metadata;
  const board: ProjectRecord = { kind: 'project', id: projectId, name: '', size: initialSize, initialSize };
  const slide: SlideRecord = { kind: 'slide', id: crypto.randomUUID(), order: 0 };
  return { records: [board, slide], unknown: [], files: new Map() };
}

export function nameOf({ records }: SavedBoard): string {
  return (records.find(({ id }) => id === projectId) as ProjectRecord | undefined)?.name ?? '';
}

/** Names a board after its file if it has no name. */
export function withNameOf(file: File, saved: SavedBoard, project: ProjectContext): SavedBoard {
  const isProject = ({ id }: BoardRecord) => id === projectId;
  const record = (saved.records.find(isProject) ?? emptyBoard(project).records.find(isProject)) as ProjectRecord;
  const name = record.name || sanitizeNameString(file.name.replace(/\.[^.]*$/, ''));
  return {
    ...saved,
    records: [{ ...record, name } as ProjectRecord, ...saved.records.filter((one) => !isProject(one))],
  };
}
