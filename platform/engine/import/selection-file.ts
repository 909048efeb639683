import type { Point } from '#common';
import { type Copied, copyOf, putCopies } from '../copying.ts';
import { isObject } from '../document/document.ts';
import type { SavedBoard } from '../file/project-file.ts';
import type { Project } from '../project.ts';
import type { FileRecord } from '../records/index.ts';
import { ImportError } from './importer.ts';

/** Ends the names of files that hold a selection on its way through the clipboard. No project file ends so. */
export const selectionExtension = 'zselection';

/** Larger files stay behind (bytes): clipboards can't hold them, and the board that they came from has them still. */
const mostFileBytes = 64 * 2 ** 20;

/** More no clipboard of a lesson has, and everybody on a shared board would wait for them. */
const mostObjects = 20_000;

/** What is selected at this moment, with the files that it shows: a project file without a board. */
export async function writeSelection(project: Project): Promise<Uint8Array<ArrayBuffer>> {
  const { objects, files } = copyOf(project);
  const contents = new Map<string, Uint8Array<ArrayBuffer>>();
  let left = mostFileBytes;
  for (const { id } of files) {
    const content = project.files.get(id);
    if (!content || content.size > left) continue;
    left -= content.size;
    contents.set(id, new Uint8Array(await content.arrayBuffer()));
  }
  const { writeProjectFile } = await import('../file/project-file.ts');
  return writeProjectFile({ records: [...files, ...objects], unknown: [], files: contents });
}

/**
 * Puts such objects on the slide in view, and selects them: in the middle of a place, or where they lay on theirs. Rejects
 * with an `ImportError` when they can't be read; nothing has changed then.
 */
export async function putSelection(project: Project, file: Uint8Array, at?: Point): Promise<void> {
  const copied = copiedIn(await read(file), project);
  if (!putCopies(project, copied, at) && !project.isReadonly) throw new ImportError('unknown');
}

async function read(file: Uint8Array): Promise<SavedBoard> {
  const { ProjectFileError, readProjectFile } = await import('../file/project-file.ts');
  try {
    return await readProjectFile(file);
  } catch (cause) {
    throw cause instanceof ProjectFileError ? new ImportError('damaged', { cause }) : cause;
  }
}

/** The objects that this board can show. Their files are among its own then. */
function copiedIn({ records, files }: SavedBoard, { kinds, files: own }: Project): Copied {
  const objects = records.filter(isObject).filter((record) => record.kind === 'group' || kinds.of(record));
  const shown = new Set(objects.flatMap((record) => ('file' in record ? String(record.file) : [])));
  const isMissing = [...shown].some((id) => !files.has(id) && !own.get(id));
  if (isMissing || objects.length > mostObjects) throw new ImportError('tooLarge');
  const found = records.filter((record): record is FileRecord => record.kind === 'file' && shown.has(record.id));
  own.addAll(found, files);
  return { objects, files: found.map((record) => ({ ...record, byteLength: own.get(record.id)!.size })) };
}
