import { DebounceMode, Debouncer } from '#common';
import type { BoardHost } from '../host/index.ts';

export type KeepingState = 'opening' | 'new' | 'saved' | 'notSaved' | 'unreadable';

/** The board as a file. */
export interface KeptDocument {
  /** Puts what a file holds under what is on the board already. Fails when it can't be read. */
  open(file: Uint8Array<ArrayBuffer>): Promise<void>;
  /** Nothing when the board is empty. */
  write(): Promise<Uint8Array<ArrayBuffer> | undefined>;
}

/** What only the teacher can decide. */
export interface KeepingQuestions {
  /** A board couldn't be saved: whether to try again. */
  retry(problem: string): Promise<boolean>;
  /** There is a board that can't be read: whether what is drawn now may take its place. */
  replace(): Promise<boolean>;
}

interface KeeperOptions {
  host: Pick<BoardHost, 'readBoard' | 'saveBoard' | 'forgetBoard'>;
  document: KeptDocument;
  questions: KeepingQuestions;
  tell: (state: KeepingState, problem?: string) => void;
}

/** The board is saved so long after the last change, so that no hand waits for it (milliseconds). */
const pause = 500;
/** Where several people draw there may be no pause: then a change waits no longer than this. */
const longestWait = 10_000;

/** Opens the board that was kept, and keeps every change from then on. An empty board is none that is kept. */
export class Keeper {
  readonly #options: KeeperOptions;
  readonly #pauses = new Debouncer(pause, DebounceMode.DEBOUNCE);
  /** Saves wait for it, or what is drawn meanwhile would take the kept board's place. */
  #opened: Promise<void> = Promise.resolve();
  #saving: Promise<boolean> = Promise.resolve(true);
  /** When the oldest change that isn't kept was made. */
  #changedAt: number | undefined;
  /** A board lies there that can't be read: whether the teacher was asked for it, and has kept it. */
  #oldBoard: 'gone' | 'unasked' | 'guarded' = 'gone';
  #problem = '';

  constructor(options: KeeperOptions) {
    this.#options = options;
  }

  open(): Promise<void> {
    this.#opened = this.#open();
    return this.#opened;
  }

  changed(): void {
    this.#changedAt ??= Date.now();
    if (Date.now() - this.#changedAt > longestWait) void this.save();
    else this.#pauses.processEvent(() => this.save());
  }

  /** Answers whether everything on the board is kept. One save follows the other. */
  save(): Promise<boolean> {
    this.#pauses.cancel();
    this.#saving = this.#saving.then(() => this.#save());
    return this.#saving;
  }

  /** The page goes. The teacher may say that the board may go with it. */
  async close(): Promise<void> {
    if (this.#oldBoard === 'guarded') this.#oldBoard = 'unasked';
    while (!(await this.save())) {
      if (!(await this.#options.questions.retry(this.#problem))) return;
    }
    // A last stroke may have ended while the rest was being written. Others may go on for ever.
    await this.save();
  }

  async #open(): Promise<void> {
    const { host, document, tell } = this.#options;
    try {
      const file = await host.readBoard();
      if (file) await document.open(file);
      tell(file ? 'saved' : 'new');
    } catch (error) {
      console.error('The kept board can’t be read:', error);
      this.#oldBoard = 'unasked';
      tell('unreadable');
    }
  }

  async #save(): Promise<boolean> {
    await this.#opened;
    const changedAt = this.#changedAt;
    if (changedAt === undefined) return true;
    const { host, document, tell, questions } = this.#options;
    if (this.#oldBoard === 'unasked') this.#oldBoard = (await questions.replace()) ? 'gone' : 'guarded';
    if (this.#oldBoard === 'guarded') return true;
    this.#changedAt = undefined;
    try {
      const file = await document.write();
      await (file ? host.saveBoard(file) : host.forgetBoard());
      tell(file ? 'saved' : 'new');
      return true;
    } catch (error) {
      this.#changedAt ??= changedAt;
      this.#problem = error instanceof Error ? error.message : String(error);
      tell('notSaved', this.#problem);
      return false;
    }
  }
}
