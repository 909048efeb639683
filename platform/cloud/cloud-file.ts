import { mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { createFile, replaceFile } from '#common/node';
import { firstRecords, randomPort } from './first-records.ts';
import type { Records } from './records.ts';
import { stages } from './service-addresses.ts';

/** The file in which a cloud stores all its data. Only the process that listens on the cloud's port writes it. */
export class CloudFile {
  readonly folder: string;
  #records: Records;
  #changed = false;

  private constructor(folder: string, records: Records) {
    this.folder = folder;
    this.#records = records;
  }

  /**
   * Opens the file, or creates it. If several copies of the suite start at the same time, they all use the one that was
   * created first.
   */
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

  /** Changes the records. They are saved before the response to the present request is sent. */
  change<Result>(edit: (records: Records) => Result): Result {
    this.#changed = true;
    return edit(this.#records);
  }

  save(): void {
    if (!this.#changed) return;
    replaceFile(pathIn(this.folder), textOf(this.#records));
    this.#changed = false;
  }

  /** Reads the file again, because another process may have changed it. */
  reload(): void {
    this.#records = read(this.folder) ?? this.#records;
  }

  /** Chooses a new port, after another program has taken the old one. */
  choosePort(): void {
    this.change((records) => {
      records.port = randomPort();
    });
    this.save();
  }

  /** Writes another file into the cloud's folder. Returns its path. */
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

/**
 * Reads the records. Throws if the file is damaged: it contains the only copy of the accounts, so it must not be
 * replaced.
 */
function read(folder: string): Records | undefined {
  const path = pathIn(folder);
  let records: unknown;
  try {
    records = JSON.parse(readFileSync(path, 'utf8'));
    if (!isWhole(records)) throw new Error('parts of it are missing');
    return records;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined;
    const reason = (error as Error).message;
    throw new Error(
      `The file of the local cloud, ${path}, can't be read (${reason}): move it away to begin a new cloud.`,
    );
  }
}

function isWhole(value: unknown): value is Records {
  const { port, secret, keys, credentials, ...rest } = (value ?? {}) as Partial<Records>;
  const { analytics, organization, preferences, grants, users, interests, devices } = rest;
  return (
    Number.isInteger(port) &&
    typeof secret === 'string' &&
    secret !== '' &&
    stages.every((stage) => keys?.[stage] && credentials?.[stage]) &&
    [analytics, organization, preferences, grants].every((part) => typeof part === 'object' && part !== null) &&
    [users, interests, devices].every(Array.isArray)
  );
}
