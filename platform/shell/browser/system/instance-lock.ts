import { randomUUID } from 'node:crypto';
import {
  existsSync,
  type FSWatcher,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  watch,
} from 'node:fs';
import { dirname, join } from 'node:path';
import { createFile, isInUse, lifeOf, markOf, type ProcessMark, pause, replaceFile } from '#common/node';

/** Who holds the lock. */
interface Holder extends ProcessMark {
  /** It is ending: another start waits for that and then runs itself. */
  ending?: boolean;
}

/** What became of the wish to be heard by the holder, or to outlast it. */
type Outcome = 'heard' | 'left' | ReturnType<typeof lifeOf>;

/** How long a running suite usually takes to hear of another start. */
const usualTimeout = 300;

/** How long it may take. */
const timeout = 10_000;

/** How long one may take to end, with everything that it still has to save. */
const endTimeout = 20_000;

/**
 * One suite for each user-data folder. Another start leaves its argument list as a file in the folder `handed-over`; the
 * holder of the lock takes the file away, which tells the other that it was heard.
 */
export class InstanceLock {
  readonly #path: string;
  readonly #messages: string;
  readonly #argv: readonly string[];
  readonly #onSecond: (argv: readonly string[]) => void;
  #watcher: FSWatcher | undefined;
  #held = false;

  constructor(folder: string, argv: readonly string[], onSecond: (argv: readonly string[]) => void) {
    this.#path = join(folder, 'instance.lock');
    this.#messages = join(folder, 'handed-over');
    this.#argv = argv;
    this.#onSecond = onSecond;
  }

  /** True for the holder. Otherwise the arguments have reached it. Throws when the lock can be neither read nor written. */
  request(): boolean {
    while (!this.#held) {
      if (this.#take()) break;
      const text = readText(this.#path);
      if (text === undefined) continue;
      const holder = parse(text);
      const outcome = holder && isInUse(holder.pid) ? this.#approach(holder, text) : 'ended';
      if (outcome === 'heard' || outcome === 'running') return false;
      if (outcome !== 'left') this.#removeStale(text);
    }
    return true;
  }

  /** From now on another start waits until this process has ended: nobody here would deal with its arguments any more. */
  refuse(): void {
    if (!this.#held || !this.#watcher) return;
    this.#watcher.close();
    this.#watcher = undefined;
    replaceFile(this.#path, describeThis({ ending: true }));
  }

  release(): void {
    if (!this.#held) return;
    this.#held = false;
    this.#watcher?.close();
    rmSync(this.#path, { force: true });
  }

  #take(): boolean {
    try {
      if (!createFile(this.#path, describeThis())) return false;
    } catch (error) {
      // The suite that just starts beside this one clears away what it takes for unfinished files.
      if (isMissing(error) && existsSync(dirname(this.#path))) return false;
      throw error;
    }
    this.#held = true;
    this.#listen();
    return true;
  }

  #listen(): void {
    mkdirSync(this.#messages, { recursive: true, mode: 0o700 });
    // A message whose writer has long given up would open a window for nobody.
    for (const name of readdirSync(this.#messages)) {
      const path = join(this.#messages, name);
      if (Date.now() - statSync(path).mtimeMs > timeout) rmSync(path, { force: true });
    }
    this.#watcher = watch(this.#messages, () => this.#readMessages());
    this.#watcher.unref();
    this.#readMessages();
  }

  #readMessages(): void {
    if (!this.#watcher) return;
    for (const name of readdirSync(this.#messages)) {
      if (!name.endsWith('.json')) continue;
      const path = join(this.#messages, name);
      const text = readText(path);
      rmSync(path, { force: true });
      if (text !== undefined) this.#onSecond(JSON.parse(text));
    }
  }

  #approach(holder: Holder, lock: string): Outcome {
    if (!holder.ending) return this.#handOver(holder, lock);
    return waitForHolder(holder, () => this.#hasLeft(lock), endTimeout);
  }

  /** Waits until the message is taken, or the holder has left. The caller ends soon, so nothing else needs this thread. */
  #handOver(holder: Holder, lock: string): Outcome {
    const message = join(this.#messages, `${randomUUID()}.json`);
    mkdirSync(this.#messages, { recursive: true, mode: 0o700 });
    replaceFile(message, JSON.stringify(this.#argv));
    const look = () => (existsSync(message) ? this.#hasLeft(lock) : 'heard');
    const outcome = waitForHolder(holder, look, timeout);
    // A suite that hangs may still read it.
    if (outcome !== 'running') rmSync(message, { force: true });
    return outcome;
  }

  #hasLeft(lock: string): 'left' | undefined {
    return readText(this.#path) === lock ? undefined : 'left';
  }

  /** Takes the very lock away that was found stale, and no newer one. */
  #removeStale(text: string): void {
    if (readText(this.#path) !== text) return;
    const aside = `${this.#path}.${randomUUID()}`;
    try {
      renameSync(this.#path, aside);
    } catch (error) {
      if (isMissing(error)) return;
      throw error;
    }
    if (readText(aside) === text) rmSync(aside, { force: true });
    else renameSync(aside, this.#path);
  }
}

function describeThis(more: Partial<Holder> = {}): string {
  const holder: Holder = { ...markOf(process.pid), ...more };
  return JSON.stringify(holder);
}

/** Nothing for what a crash has left half-written. */
function parse(text: string): Holder | undefined {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** Nothing when there is no such file. One that is there and can't be read would be asked for over and over again. */
function readText(path: string): string | undefined {
  try {
    return readFileSync(path, 'utf8');
  } catch (error) {
    if (isMissing(error)) return undefined;
    throw error;
  }
}

function isMissing(error: unknown): boolean {
  return (error as NodeJS.ErrnoException).code === 'ENOENT';
}

/** Asks the system whether the holder still runs only when that has been silent: Windows may take a second to answer. */
function waitForHolder(holder: Holder, look: () => 'heard' | 'left' | undefined, timeout: number): Outcome {
  const answer = waitFor(look, usualTimeout);
  if (answer) return answer;
  const life = lifeOf(holder);
  return life === 'ended' ? life : (waitFor(look, timeout) ?? life);
}

function waitFor<Result>(look: () => Result | undefined, timeout: number): Result | undefined {
  for (let waited = 0; waited < timeout; waited += 10) {
    const result = look();
    if (result !== undefined) return result;
    pause(10);
  }
  return undefined;
}
