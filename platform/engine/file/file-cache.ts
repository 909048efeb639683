import type { FileSystem } from '../api/file-system.ts';
import type { FileHash, FileRecord } from '../records/index.ts';
import { md5Of } from './md5-of.ts';

/** A file as the page's cache knows it. */
export interface CachedFileRef {
  /** For logs. */
  readonly name: string;
  readonly md5: string;
  /** Path in the engine's file system. */
  readonly path: string;
}

/** Functions of a page that keeps copies of files in the browser. */
export interface FileCacheCallbacks {
  save(files: readonly CachedFileRef[]): Promise<void>;
  /** Resolves to an empty blob if the cache doesn't have the file. */
  load(name: string, md5: string): Promise<Blob>;
  /** Resolves to those of the files that the cache doesn't have. */
  check(files: readonly CachedFileRef[]): Promise<readonly CachedFileRef[]>;
}

/** The result of a request to the page's cache. */
export type LoadReport =
  | { readonly message: '✅'; readonly buffer: Blob }
  | { readonly message: '❌'; readonly error: unknown; readonly name: string; readonly md5: string };
export type CheckReport =
  | { readonly message: '✅'; readonly files: readonly CachedFileRef[] }
  | { readonly message: '❌'; readonly error: unknown };

/** Requests to the page's cache. Errors are reported as results. Hashes are always in lower case. */
export const fileCacheHooks = {
  SaveToFileCache(
    save: FileCacheCallbacks['save'],
    files: readonly CachedFileRef[],
    completion: (isSaved: boolean) => void,
  ): void {
    attempt(() => save(files.map(withLowerCase))).then(
      () => completion(true),
      (error) => {
        console.error('❌ ZTFileCache | Save failed', { message: '❌', error, files });
        completion(false);
      },
    );
  },

  LoadFromFileCache(
    load: FileCacheCallbacks['load'],
    name: string,
    md5: string,
    completion: (report: LoadReport) => void,
  ): void {
    const asked = { name: name.toLowerCase(), md5: md5.toLowerCase() };
    attempt(() => load(asked.name, asked.md5)).then(
      (buffer) => completion({ message: '✅', buffer }),
      (error) => completion(failed({ message: '❌', error, ...asked })),
    );
  },

  CheckFileCacheMissingFiles(
    check: FileCacheCallbacks['check'],
    files: readonly CachedFileRef[],
    completion: (report: CheckReport) => void,
  ): void {
    attempt(() => check(files.map(withLowerCase))).then(
      (missing) => {
        const names = new Set(missing.map(({ md5 }) => md5));
        completion({ message: '✅', files: files.filter(({ md5 }) => names.has(md5.toLowerCase())) });
      },
      (error) => completion(failed({ message: '❌', error })),
    );
  },
};

/** The engine's access to the page's cache. If the page has none, this behaves like an empty one. */
export class FileCache {
  readonly callbacks: { -readonly [Name in keyof FileCacheCallbacks]?: FileCacheCallbacks[Name] } = {};
  readonly #files: FileSystem;

  constructor(files: FileSystem) {
    this.#files = files;
  }

  /** Resolves when the cache has stored or refused the file. */
  async keep({ id, name }: FileRecord, content: Blob): Promise<void> {
    const { save } = this.callbacks;
    if (!save) return;
    const path = `/cache/${id}/${crypto.randomUUID()}`;
    this.#files.link(path, content);
    await new Promise((resolve) => fileCacheHooks.SaveToFileCache(save, [{ name, md5: id, path }], resolve));
    this.#files.unlink(path);
  }

  /** Loads a file and checks its hash, as cached bytes may be damaged. */
  async find({ id, name, type }: FileRecord): Promise<Blob | undefined> {
    const { load } = this.callbacks;
    if (!load) return;
    const report = await new Promise<LoadReport>((resolve) =>
      fileCacheHooks.LoadFromFileCache(load, name, id, resolve),
    );
    if (report.message === '❌' || report.buffer.size === 0) return;
    // `slice` sets the type without copying the bytes.
    const content = report.buffer.slice(0, report.buffer.size, type);
    if ((await md5Of(content)) === id) return content;
    console.warn('The whiteboard left out a cached file that is not what its hash says');
  }

  /** Hashes of those files that the cache doesn't have. */
  async missing(records: readonly FileRecord[]): Promise<ReadonlySet<FileHash>> {
    const { check } = this.callbacks;
    const files = records.map(({ id, name }) => ({ name, md5: id, path: '' }));
    const report =
      check &&
      (await new Promise<CheckReport>((resolve) => fileCacheHooks.CheckFileCacheMissingFiles(check, files, resolve)));
    return new Set((report?.message === '✅' ? report.files : files).map(({ md5 }) => md5));
  }
}

/** Turns an exception into a rejection: the page's function may throw before it returns a promise. */
async function attempt<Result>(ask: () => Promise<Result>): Promise<Result> {
  return ask();
}

function withLowerCase(file: CachedFileRef): CachedFileRef {
  return { ...file, md5: file.md5.toLowerCase() };
}

function failed<Report>(report: Report): Report {
  console.error('❌ ZTFileCache | Load failed', report);
  return report;
}
