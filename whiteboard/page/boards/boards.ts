import { isRecord } from '#common';
import { filesNamedBy, readProjectFile, type SavedBoard, writeProjectFile } from '#platform/engine/file';
import type { BoardDocument } from '../board/board-document.ts';
import type { BoardHost } from '../host/index.ts';
import { FileKeeper, type KeepingQuestions } from './file-keeper.ts';
import { readKeptFile } from './first-boards.ts';
import { Journal, type KeptBoard, type OwnBoard } from './journal.ts';
import { boardFrom, emptyBoard, newBoard, withNameOf } from './new-boards.ts';
import { StepKeeper } from './step-keeper.ts';
import { holds, joinVersions, type Version } from './version.ts';
import { takeBoard } from './window-locks.ts';

export type KeepingState = 'opening' | 'new' | 'saved' | 'full' | 'notSaved' | 'unreadable';

export interface BoardsState {
  keeping: KeepingState;
  /** Why the board isn't kept. */
  problem: string | undefined;
  /** The host is getting the whole board. */
  isCopying: boolean;
}

interface BoardsOptions {
  host: BoardHost;
  document: BoardDocument;
  questions: KeepingQuestions;
  tell: (state: Partial<BoardsState>) => void;
}

/** A board on its way to the screen. */
interface Opening {
  readonly board: KeptBoard;
  readonly saved: SavedBoard;
  /** What was done on it since it was saved, at a time. */
  readonly steps?: readonly unknown[];
  readonly time?: number;
  /** The journal needs a snapshot of it, in place of the steps up to there. */
  readonly upTo?: number;
}

/** The board on the screen. */
interface Shown {
  board: KeptBoard;
  readonly keeper: StepKeeper;
  /** Another window may be the only one that shows it now. */
  readonly end: () => void;
}

/** The boards of the teacher who is here: the one that is open, and all others that this browser keeps. */
export class Boards {
  readonly #options: BoardsOptions;
  readonly #file: FileKeeper | undefined;
  #journal: Journal | undefined;
  #shown: Shown | undefined;
  #turn: Promise<unknown> = Promise.resolve();

  constructor(options: BoardsOptions) {
    const { host, document, questions, tell } = options;
    this.#options = options;
    if (!host.file.isKeptUp) return;
    this.#file = new FileKeeper({
      file: host.file,
      read: () => this.#shown && { ...document.project.saved, board: this.#shown.board },
      questions,
      tell: (isCopying, problem) => tell({ isCopying, ...(problem && { keeping: 'notSaved', problem }) }),
    });
  }

  /** Shows the board that was open last. What a quick hand has drawn by then stays on it. */
  start(): Promise<void> {
    return this.#inTurn(async () => {
      this.#journal ??= new Journal(await this.#options.host.readOwner());
      const own = await this.#journal.boards().catch((error) => {
        this.#tellKept(error);
        return [];
      });
      const [last] = own.toSorted((one, other) => other.openedAt - one.openedAt);
      const isOpen = (await this.#openHostFile(own)) || (last && (await this.#openOwn(last)));
      if (!isOpen) await this.#keepFirst();
    });
  }

  /** An empty board. The one before stays among the others. */
  startNew(): Promise<void> {
    const { document } = this.#options;
    return this.#inTurn(() => this.#replace({ board: newBoard(), saved: emptyBoard(document.project), upTo: 0 }));
  }

  /** Shows what a file holds. Rejects with a `ProjectFileError` when it can't be read; nothing has changed then. */
  openFile(file: File): Promise<void> {
    return this.#inTurn(async () => {
      const saved = withNameOf(file, await readProjectFile(file));
      await this.#replace({ board: boardFrom(), saved, upTo: 0 });
    });
  }

  /** Puts the slides of a file behind those that are there. Rejects in the same way. */
  async addSlides(file: Blob): Promise<void> {
    this.#options.document.project.join(await readProjectFile(file));
  }

  /** The project becomes another one. Answers whether the board is kept: it stays otherwise. */
  leave(): Promise<boolean> {
    return this.#inTurn(async () => {
      const isKept = (await this.#shown?.keeper.save()) === undefined && (await this.#file?.save()) !== false;
      if (isKept) this.#end();
      return isKept;
    });
  }

  /** The page goes. */
  async close(): Promise<void> {
    await this.#shown?.keeper.save();
    await this.#file?.close();
  }

  /** Boards change one after the other. */
  #inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    const result = this.#turn.then(work);
    this.#turn = result.catch(() => {});
    return result;
  }

  /** The host may have a board that this browser doesn't know: of an earlier version of the page, or from another browser. */
  async #openHostFile(own: readonly OwnBoard[]): Promise<boolean> {
    const { file } = this.#options.host;
    const isKnown = (version: Version) => own.some((board) => holds(board.version, version));
    try {
      const version = await file.readVersion();
      const content = version && isKnown(version) ? undefined : await file.read();
      if (!content) return false;
      const saved = await readKeptFile(content);
      await this.#show({ board: boardFrom(isRecord(saved.note) ? saved.note : {}), saved, upTo: 0 });
      if (!file.isKeptUp && (await this.#shown?.keeper.save()) === undefined) await file.remove();
      return true;
    } catch (error) {
      this.#file?.guard();
      this.#tellUnreadable(error);
      return false;
    }
  }

  /** Answers whether it could be read. Otherwise it stays as it is. */
  async #openOwn(board: OwnBoard): Promise<boolean> {
    const journal = this.#journal!;
    const taken = await takeBoard(board.id);
    try {
      const { snapshot, time, steps, files, upTo } = await journal.content(board.id);
      const saved = snapshot ? await readProjectFile(snapshot) : emptyBoard(this.#options.document.project);
      // What was removed is forgotten, but only where no other window may bring it back.
      const isToBeTidied = taken.isAlone && steps.length > 0;
      // A page that was killed may have written a step and not yet that there is one.
      const version =
        steps.length > 0 ? { ...board.version, [board.id]: Math.max(...steps.map((step) => step.time)) } : {};
      const opening: Opening = {
        board: { ...board, version: joinVersions(board.version, version) },
        saved: { ...saved, files },
        steps,
        time,
        ...(isToBeTidied && { upTo }),
      };
      await this.#show(opening, taken);
      await journal.change(board.id, { openedAt: Date.now() });
      return true;
    } catch (error) {
      taken.end();
      this.#tellUnreadable(error);
      return false;
    }
  }

  /** Whatever was on the board before is kept as it was. */
  async #replace(opening: Opening): Promise<void> {
    const { project } = this.#options.document;
    if (project.collaboration?.isOn) {
      // Those who share it see what this teacher sees, so it stays the same board with other slides.
      await this.#keepCopy();
      project.join(opening.saved, true);
    } else await this.#show(opening);
  }

  async #keepCopy(): Promise<void> {
    const { board, keeper } = this.#shown!;
    if (board.isEmpty) return;
    await keeper.save();
    const { saved, time } = this.#options.document.project;
    const id = crypto.randomUUID();
    const copy = { ...board, id, version: { ...board.version, [id]: 1 }, files: [...saved.files.keys()] };
    await this.#journal!.putSnapshot(copy, await writeProjectFile({ ...saved, files: new Map() }), time);
  }

  async #show({ board, saved, steps, time, upTo }: Opening, taken?: { end: () => void }): Promise<void> {
    const { document } = this.#options;
    const { end } = taken ?? (await takeBoard(board.id));
    await document.whenHandsRest();
    const drawn = this.#shown ? [] : document.takeUp();
    this.#end();
    document.project.open(saved, steps, time);
    if (upTo !== undefined) this.#forgetFiles();
    this.#keep(board, end, upTo);
    document.lay(drawn);
  }

  /** The board that the page begins with is as good as another empty one, and somebody may be drawing on it. */
  async #keepFirst(): Promise<void> {
    const board = newBoard();
    const { end } = await takeBoard(board.id);
    const { isEmpty } = this.#options.document.project;
    this.#keep({ ...board, isEmpty, ...(!isEmpty && { version: { [board.id]: 1 } }) }, end, 0);
  }

  /** From now on every step is one on this board. */
  #keep(board: KeptBoard, end: () => void, upTo?: number): void {
    const { project } = this.#options.document;
    const keeper = new StepKeeper({
      journal: this.#journal!,
      project,
      board: { ...board, files: board.files.filter((id) => project.record(id)) },
      upTo,
      changed: (changed) => {
        shown.board = changed;
        this.#file?.changed();
      },
      kept: (problem) => this.#tellKept(problem),
      replaced: () => void this.#inTurn(() => this.#openOwn(shown.board as OwnBoard)),
    });
    const shown: Shown = { board, keeper, end };
    this.#shown = shown;
    if (!board.isEmpty) this.#file?.changed();
    this.#tellKept(undefined);
  }

  /** Nothing that happens to the project from now on belongs to the board. */
  #end(): void {
    this.#shown?.keeper.end();
    this.#shown?.end();
    this.#shown = undefined;
  }

  /** Of files that nothing names any more the records go too. */
  #forgetFiles(): void {
    const { project } = this.#options.document;
    const { saved, time } = project;
    const named = filesNamedBy(saved.records);
    const records = saved.records.filter(({ kind, id }) => kind !== 'file' || named.has(id));
    if (records.length < saved.records.length) project.open({ ...saved, records }, [], time);
  }

  #tellKept(problem: unknown): void {
    const { tell } = this.#options;
    if (problem === undefined) {
      tell({ keeping: this.#shown?.board.isEmpty === false ? 'saved' : 'new', problem: undefined });
      return;
    }
    console.error('The browser’s store didn’t keep the board:', problem);
    const isFull = (problem as DOMException).name === 'QuotaExceededError';
    tell({ keeping: isFull ? 'full' : 'notSaved', problem: String((problem as Error).message ?? problem) });
  }

  #tellUnreadable(error: unknown): void {
    console.error('The kept board can’t be read:', error);
    this.#options.tell({ keeping: 'unreadable' });
  }
}
