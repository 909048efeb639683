import {
  closeSync,
  fsyncSync,
  linkSync,
  mkdirSync,
  openSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { firstRecords, randomPort } from './first-records.ts';
import type { Records } from './records.ts';

/** Only the user can read these files: they hold keys. */
const mode = 0o600;

/** The file in which a cloud keeps everything. Only the process that listens on the cloud's port writes it. */
export class CloudFile {
  readonly folder: string;
  #records: Records;
  #changed = false;

  private constructor(folder: string, records: Records) {
    this.folder = folder;
    this.#records = records;
  }

  /** Copies that start at the same time all get the one file that came first. */
  static async open(folder: string): Promise<CloudFile> {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    const found = read(folder);
    if (found) return new CloudFile(folder, found);
    const fresh = join(folder, `cloud-${process.pid}-${Date.now()}.new`);
    write(fresh, await firstRecords());
    try {
      linkSync(fresh, pathIn(folder));
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
    } finally {
      rmSync(fresh, { force: true });
    }
    return new CloudFile(folder, read(folder)!);
  }

  get records(): Readonly<Records> {
    return this.#records;
  }

  /** What changes here is in the file before the request's answer leaves. */
  change<Result>(edit: (records: Records) => Result): Result {
    this.#changed = true;
    return edit(this.#records);
  }

  save(): void {
    if (!this.#changed) return;
    replace(pathIn(this.folder), this.#records);
    this.#changed = false;
  }

  /** Another process may have written it since. */
  reload(): void {
    this.#records = read(this.folder) ?? this.#records;
  }

  /** For when another program has taken the port. */
  choosePort(): void {
    this.change((records) => {
      records.port = randomPort();
    });
    this.save();
  }

  /** Writes another file of the cloud beside this one and answers its path. */
  put(name: string, content: unknown): string {
    const path = join(this.folder, name);
    replace(path, content);
    return path;
  }
}

function pathIn(folder: string): string {
  return join(folder, 'cloud.json');
}

/** Whatever happens meanwhile, the file is either the old one or the new one. */
function replace(path: string, content: unknown): void {
  const fresh = `${path}.${process.pid}.new`;
  write(fresh, content);
  renameSync(fresh, path);
}

function write(path: string, content: unknown): void {
  const file = openSync(path, 'w', mode);
  try {
    writeFileSync(file, JSON.stringify(content, null, 2));
    fsyncSync(file);
  } finally {
    closeSync(file);
  }
}

function read(folder: string): Records | undefined {
  try {
    return JSON.parse(readFileSync(pathIn(folder), 'utf8'));
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined;
    throw new Error(`The cloud's file ${pathIn(folder)} can't be read: ${(error as Error).message}`);
  }
}
