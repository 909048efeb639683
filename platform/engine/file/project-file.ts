import { strFromU8, strToU8, type Unzipped, unzip, zip } from 'fflate';
import { type BoardRecord, checkRecord } from '../records/index.ts';
import { md5 } from './md5.ts';

/**
 * A project file is a zip: `board.json` holds the version and all records, `files/` the bytes of each file under its hash.
 * Whoever changes what older versions can't read gives it the next version.
 */
const version = 1;
const boardName = 'board.json';
const filesFolder = 'files/';

/** Larger boards nobody can work with, and a small file may claim to be larger than any memory. */
const mostBytes = 2 ** 30;
const mostBoardBytes = 200 * 2 ** 20;
const mostFiles = 10_000;

export interface SavedBoard {
  readonly records: readonly BoardRecord[];
  /** Records of a newer version, or ones that can't be worked with. They are saved again as they are. */
  readonly unknown: readonly unknown[];
  readonly files: ReadonlyMap<string, Uint8Array<ArrayBuffer>>;
}

/** The file can't be opened. Nothing was changed. */
export class ProjectFileError extends Error {
  override readonly name = 'ProjectFileError';
}

export async function writeProjectFile({ records, unknown, files }: SavedBoard): Promise<Uint8Array<ArrayBuffer>> {
  const board = JSON.stringify({ version, records: [...records, ...unknown] });
  const entries = [...files].map(([id, bytes]) => [filesFolder + id, [bytes, { level: 0 }]] as const);
  return inCallback((done) => {
    // Pictures, sounds and films are packed already.
    zip({ [boardName]: [strToU8(board), { level: 6 }], ...Object.fromEntries(entries) }, done);
  });
}

export async function readProjectFile(bytes: Uint8Array): Promise<SavedBoard> {
  const entries = await unpack(bytes);
  const board = entries[boardName];
  if (!board) throw new ProjectFileError('The file is no whiteboard');
  const all = recordsOf(board);
  const checked = all.map((value) => checkRecord(value));
  const unknown = all.filter((_, at) => !checked[at]);
  if (unknown.length > 0) console.warn(`The whiteboard doesn't know ${unknown.length} of the records in a file`);
  const files = new Map<string, Uint8Array<ArrayBuffer>>();
  for (const [name, content] of Object.entries(entries)) {
    if (!name.startsWith(filesFolder)) continue;
    const id = name.slice(filesFolder.length);
    if (md5(content) === id) files.set(id, content as Uint8Array<ArrayBuffer>);
    else console.warn('The whiteboard left out a file that is not what its name says');
  }
  return { records: checked.filter((record) => record !== undefined), unknown, files };
}

async function unpack(bytes: Uint8Array): Promise<Unzipped> {
  let left = mostBytes;
  let count = 0;
  let isTooLarge = false;
  const filter = ({ name, originalSize }: { name: string; originalSize: number }) => {
    const isWanted = name === boardName || name.startsWith(filesFolder);
    left -= isWanted ? originalSize : 0;
    count += 1;
    isTooLarge ||= left < 0 || count > mostFiles || (name === boardName && originalSize > mostBoardBytes);
    return isWanted && !isTooLarge;
  };
  try {
    const entries = await inCallback<Unzipped>((done) => {
      unzip(bytes, { filter }, done);
    });
    if (!isTooLarge) return entries;
  } catch (cause) {
    throw new ProjectFileError('The file is damaged or no whiteboard', { cause });
  }
  throw new ProjectFileError('The file is too large');
}

function recordsOf(board: Uint8Array): readonly unknown[] {
  let content: { version?: unknown; records?: unknown } | null;
  try {
    content = JSON.parse(strFromU8(board));
  } catch (cause) {
    throw new ProjectFileError('The file is damaged', { cause });
  }
  if (typeof content?.version !== 'number' || !Array.isArray(content.records)) {
    throw new ProjectFileError('The file is damaged');
  }
  if (content.version > version) throw new ProjectFileError('The file was made by a newer version');
  return content.records;
}

function inCallback<Result>(start: (done: (error: Error | null, result: Result) => void) => void): Promise<Result> {
  return new Promise((resolve, reject) => {
    start((error, result) => (error ? reject(error) : resolve(result)));
  });
}
