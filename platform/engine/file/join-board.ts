import type { Project } from '../project.ts';
import {
  type BoardRecord,
  type ObjectRecord,
  type ProjectRecord,
  projectId,
  type RecordingRecord,
  recordingId,
  type SlideRecord,
} from '../records/index.ts';
import { maxSlides } from '../slides.ts';
import { ProjectFileError, type SavedBoard } from './project-file.ts';

/**
 * Appends the slides of a board or, with `isInstead`, replaces the present ones, as one step, and shows the first of
 * them. All added records get new ids, so nothing on the board is overwritten, and a board can be added twice. Throws a
 * `ProjectFileError` when there are too many slides; nothing has changed then.
 */
export function joinBoard(project: Project, { records, files }: SavedBoard, isInstead = false): void {
  const { document, slides } = project;
  const old = isInstead ? document.records.filter(({ kind }) => kind !== 'project' && kind !== 'file') : [];
  const last = slides.all.at(-1)?.order ?? 0;
  const joined = renamed(records);
  const added = joined.filter((record): record is SlideRecord => record.kind === 'slide');
  if ((isInstead ? 0 : slides.all.length) + added.length > maxSlides) throw new ProjectFileError('tooLarge');
  if (added.length === 0 || project.isReadonly) return;

  added.sort((one, other) => one.order - other.order);
  const { defaultBackground, name } = (records.find(({ id }) => id === projectId) as ProjectRecord | undefined) ?? {};
  const places = new Map(added.map(({ id }, at) => [id, last + 1 + at]));
  const come = joined.map((record) =>
    record.kind === 'slide'
      ? { ...(defaultBackground && { background: defaultBackground }), ...record, order: places.get(record.id)! }
      : record,
  );
  for (const [id, content] of files) project.files.put(id, content);
  project.keepFiles(records);
  project.run([
    ...come.map((record) => ({ type: 'put', record }) as const),
    ...old.map(({ id }) => ({ type: 'remove', id }) as const),
    ...(isInstead ? [{ type: 'set', id: projectId, field: 'name', value: name } as const] : []),
  ]);
  slides.changeTo(slides.all.findIndex(({ id }) => id === added[0]!.id));
}

/** The slides and what belongs to them, with new ids. References between them are updated. */
function renamed(records: readonly BoardRecord[]): BoardRecord[] {
  const slides = new Set(records.filter(({ kind }) => kind === 'slide').map(({ id }) => id));
  const own = records.filter((record) =>
    slides.has(record.kind === 'slide' ? record.id : (record as ObjectRecord).slide),
  );
  const ids = new Map<string, string>(own.map(({ id }) => [id, crypto.randomUUID()]));
  for (const record of own) {
    if (record.kind === 'recording') ids.set(record.id, recordingId(ids.get((record as RecordingRecord).slide)!));
  }
  return own.map((record) => withIds(record, ids) as BoardRecord);
}

/** Fields that contain nothing but an id. */
const idFields = new Set(['id', 'slide', 'group']);

/** Ids also occur elsewhere, as in the steps of recordings. No other value looks like a generated id. */
const madeId = /[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/;

function withIds(value: unknown, ids: ReadonlyMap<string, string>, field = ''): unknown {
  if (typeof value === 'string') return ((idFields.has(field) || madeId.test(value)) && ids.get(value)) || value;
  if (Array.isArray(value)) return typeof value[0] === 'number' ? value : value.map((part) => withIds(part, ids));
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(Object.entries(value).map(([name, part]) => [name, withIds(part, ids, name)]));
}
