import { mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { createFile, replaceFile } from '#common/node';
import { firstRecords, randomPort } from './first-records.ts';
import type { Records } from './records.ts';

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
    createFile(pathIn(folder), textOf(await firstRecords()));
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
    replaceFile(pathIn(this.folder), textOf(this.#records));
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
    replaceFile(path, textOf(content));
    return path;
  }
}

function pathIn(folder: string): string {
  return join(folder, 'cloud.json');
}

function textOf(content: unknown): string {
  return JSON.stringify(content, null, 2);
}

function read(folder: string): Records | undefined {
  try {
    return JSON.parse(readFileSync(pathIn(folder), 'utf8'));
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined;
    throw new Error(`The cloud's file ${pathIn(folder)} can't be read: ${(error as Error).message}`);
  }
}
