import { appendFileSync, mkdirSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { open } from 'node:fs/promises';
import { join } from 'node:path';
import type { SentStep } from '#common';
import { retryWhileLocked } from '#common/node';

/** A step as its file contains it. */
export interface LoggedStep {
  readonly step: SentStep;
  /** The number that the room has given it. */
  readonly number: number;
  /** The client who has made it. */
  readonly maker: string;
}

/** A file with steps that follow each other. */
export interface StepFile {
  readonly path: string;
  /** The steps, while the file is being filled. Afterwards they are here only if the disk was full. */
  steps: LoggedStep[] | undefined;
  /** Length of all its steps, and of those that are still needed (`lengthOf`). */
  length: number;
  neededLength: number;
  /** The highest number of a step. */
  number: number;
}

/** Length after which a file gets no more steps (characters). */
const maxLength = 1024 * 1024;
/** A power cut may lose the steps of this time. The end of the cloud's process loses none. */
const syncInterval = 1000;

/**
 * The files with a board's steps. A class writes more than the memory should hold, and what waits for an absent teacher
 * has to outlive a restart of the cloud.
 */
export class StepFiles {
  readonly #folder: string;
  /** In the order in which they were filled. */
  readonly #files = new Set<StepFile>();
  #open: StepFile | undefined;
  #count = 0;
  #isDiskFull = false;
  readonly #unsynced = new Set<string>();

  constructor(folder: string) {
    this.#folder = folder;
  }

  /** The iteration includes files that are added meanwhile. */
  [Symbol.iterator](): Iterator<StepFile> {
    return this.#files[Symbol.iterator]();
  }

  /** Adds steps to a file, and returns that. They outlive the process from now on. */
  add(steps: readonly LoggedStep[]): StepFile {
    this.#open ??= this.#begin(this.#count + 1);
    const file = this.#open;
    const isWritten = this.#write(file, steps);
    for (const step of steps) note(file, step);
    // The end of the file may be damaged now. Its steps stay in memory.
    if (!isWritten) this.#open = undefined;
    else if (file.length >= maxLength) this.finish();
    return file;
  }

  /** Whether the next steps may come into this file. */
  isOpen(file: StepFile): boolean {
    return file === this.#open;
  }

  /** The next steps get a new file. */
  finish(): void {
    if (this.#open) this.#open.steps = undefined;
    this.#open = undefined;
  }

  read(file: StepFile): readonly LoggedStep[] {
    return file.steps ?? readSteps(file.path);
  }

  remove(file: StepFile): void {
    if (file === this.#open) this.finish();
    this.#files.delete(file);
    this.#unsynced.delete(file.path);
    retryWhileLocked(() => rmSync(file.path, { force: true }));
  }

  removeAll(): void {
    this.#open = undefined;
    this.#files.clear();
    this.#unsynced.clear();
    retryWhileLocked(() => rmSync(this.#folder, { recursive: true, force: true }));
  }

  /** Finds the files that an earlier process has written. Returns the steps of one after the other. */
  *restore(): Generator<readonly LoggedStep[]> {
    const counts = readdirSync(this.#folder).flatMap((name) => /^(\d+)\.steps$/.exec(name)?.[1] ?? []);
    for (const count of counts.map(Number).sort((one, other) => one - other)) {
      const file = this.#begin(count);
      const steps = this.read({ ...file, steps: undefined });
      for (const step of steps) note(file, step);
      file.steps = undefined;
      yield steps;
    }
  }

  #begin(count: number): StepFile {
    this.#count = count;
    const file = { path: join(this.#folder, `${count}.steps`), steps: [], length: 0, neededLength: 0, number: 0 };
    this.#files.add(file);
    return file;
  }

  #write({ path, length }: StepFile, steps: readonly LoggedStep[]): boolean {
    try {
      if (length === 0) mkdirSync(this.#folder, { recursive: true, mode: 0o700 });
      appendFileSync(path, steps.map(lineOf).join(''), { mode: 0o600 });
      if (this.#unsynced.size === 0) setTimeout(() => this.#sync(), syncInterval).unref();
      this.#unsynced.add(path);
      this.#isDiskFull = false;
      return true;
    } catch (error) {
      if (!this.#isDiskFull) console.error('Steps of a shared board are only in memory:', error);
      this.#isDiskFull = true;
      return false;
    }
  }

  async #sync(): Promise<void> {
    const paths = [...this.#unsynced];
    this.#unsynced.clear();
    for (const path of paths) {
      try {
        const file = await open(path, 'r+');
        await file.datasync().finally(() => file.close());
      } catch {
        // The file isn't needed any more.
      }
    }
  }
}

/** Length that each step counts besides its changes (characters): what the room remembers of it. */
export const lengthPerStep = 150;

/** The length that steps take up (characters). */
export function lengthOf(steps: readonly SentStep[]): number {
  return steps.reduce((sum, { changes }) => sum + changes.length + lengthPerStep, 0);
}

function note(file: StepFile, logged: LoggedStep): void {
  const length = lengthOf([logged.step]);
  file.steps?.push(logged);
  file.length += length;
  file.neededLength += length;
  file.number = Math.max(file.number, logged.number);
}

function lineOf({ number, maker, step: { time, author, changes } }: LoggedStep): string {
  return `${number} ${maker} ${time} ${author} ${changes}\n`;
}

/** Reads a file. A power cut may have damaged its end. */
function readSteps(path: string): LoggedStep[] {
  const names = new Map<string, string>();
  // Otherwise all of the file would stay in memory for as long as one name in it.
  const copy = (name: string) => {
    const known = names.get(name) ?? Buffer.from(name).toString();
    names.set(known, known);
    return known;
  };
  const lines = readFileSync(path, 'utf8').split('\n').slice(0, -1);
  return lines.flatMap((line) => {
    const [start, number, maker, time, author] = /^(\d+) (\S+) (\d+) (\S+) /.exec(line.slice(0, 300)) ?? [];
    if (!start || !maker || !author) return [];
    const step = { time: Number(time), author: copy(author), changes: line.slice(start.length) };
    return { number: Number(number), maker: copy(maker), step };
  });
}
