import { filesNamedBy, type SavedBoard } from '#platform/engine/file';
import type { FileRecord, Step } from '#platform/engine/records';
import type { BoardDocument } from '../board/board-document.ts';
import { BoardWindows } from './board-windows.ts';
import type { Journal, KeptBoard } from './journal.ts';
import { newBoard } from './new-boards.ts';
import { StepKeeper } from './step-keeper.ts';

/** A board on its way to the screen. */
export interface Opening {
  readonly board: KeptBoard;
  readonly saved: SavedBoard;
  /** What was done on it since it was saved, at a time. */
  readonly steps?: readonly Step[];
  readonly time?: number;
  /** The journal needs a snapshot of it, in place of the steps up to there. */
  readonly upTo?: number;
}

interface Shown {
  board: KeptBoard;
  isTouched: boolean;
}

interface BoardScreenOptions {
  document: BoardDocument;
  journal: Journal;
  /** Told after every step, and when another board is shown. */
  changed: () => void;
  /** The whole board is still to be written. */
  writing: () => void;
  /** Told what the browser's store has refused, and with nothing once all is kept. */
  kept: (problem: unknown) => void;
  /** Another window has put another board in the place of this one. */
  replaced: (id: string) => void;
}

/** The place where one board is shown at a time. From then on every step on it is kept. */
export class BoardScreen {
  readonly #options: BoardScreenOptions;
  #shown: Shown | undefined;
  #keeper: StepKeeper | undefined;

  constructor(options: BoardScreenOptions) {
    this.#options = options;
  }

  /** As it is now. Nothing while the teacher visits another one. */
  get board(): KeptBoard | undefined {
    return this.#shown?.board;
  }

  /** Whether anything was done on it since it was shown. */
  get isTouched(): boolean {
    return this.#shown?.isTouched ?? false;
  }

  /**
   * `read` is told whether no other window shows the board. Where it rejects nothing changes. What a quick hand has drawn
   * before the first board was there stays on that.
   */
  async show(id: string, read: (isAlone: boolean) => Opening | Promise<Opening>): Promise<void> {
    const { document } = this.#options;
    // Before it is read: what another window does meanwhile would be missed.
    const windows = await BoardWindows.join(id);
    try {
      const { board, saved, steps, time, upTo } = await read(windows.isAlone);
      await document.endRecording();
      await document.whenHandsRest();
      const drawn = this.#shown ? [] : document.takeUp();
      this.leave();
      document.project.open(saved, steps, time);
      if (upTo !== undefined) this.#forgetFiles();
      this.#keep(board, windows, upTo);
      document.lay(drawn);
    } catch (error) {
      windows.leave();
      throw error;
    }
  }

  /** The board that the page begins with is as good as another empty one, and somebody may be drawing on it. */
  async keepFirst(): Promise<void> {
    const board = newBoard();
    const windows = await BoardWindows.join(board.id);
    const { isEmpty } = this.#options.document.project;
    this.#keep({ ...board, isEmpty, ...(!isEmpty && { version: { [board.id]: 1 } }) }, windows, 0);
  }

  /** Nothing that happens to the project from now on belongs to the board. */
  leave(): void {
    void this.#keeper?.end();
    this.#keeper = undefined;
    this.#shown = undefined;
  }

  /** Answers what the browser's store has refused, or nothing when all is kept. */
  async save(): Promise<unknown> {
    return this.#keeper?.save();
  }

  /** Brings the files that the board names and hasn't got, as far as somebody has them. */
  async fetchFiles(find: (file: FileRecord) => Promise<Blob | undefined>): Promise<void> {
    const shown = this.#shown;
    const { project } = this.#options.document;
    for (const file of project.saved.records) {
      if (file.kind !== 'file' || project.getFile(file.id)) continue;
      const content = await find(file as FileRecord);
      if (this.#shown !== shown) return;
      if (!content) continue;
      project.putFile(file.id, content);
      this.#options.changed();
    }
  }

  #keep(board: KeptBoard, windows: BoardWindows, upTo?: number): void {
    const { document, journal, changed, writing, kept, replaced } = this.#options;
    const { project } = document;
    const shown: Shown = { board, isTouched: false };
    this.#shown = shown;
    this.#keeper = new StepKeeper({
      journal,
      windows,
      project,
      board: { ...board, files: board.files.filter((id) => project.record(id)) },
      upTo,
      changed: (next) => {
        shown.board = next;
        shown.isTouched = true;
        changed();
      },
      kept,
      replaced: () => replaced(board.id),
    });
    if (upTo === undefined) kept(undefined);
    else writing();
    changed();
  }

  /** Of files that nothing names any more the records go too. */
  #forgetFiles(): void {
    const { project } = this.#options.document;
    const { saved, time } = project;
    const named = filesNamedBy(saved.records);
    const records = saved.records.filter(({ kind, id }) => kind !== 'file' || named.has(id));
    if (records.length < saved.records.length) project.open({ ...saved, records }, [], time);
  }
}
