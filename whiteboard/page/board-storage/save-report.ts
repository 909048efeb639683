import type { BoardDocument } from '../board/board-document.ts';

/** Whether the open board is saved, or why not. `SaveStatus` has a text for each state. */
export type SaveState = 'opening' | 'new' | 'saved' | 'incomplete' | 'full' | 'notSaved' | 'unreadable';

interface SaveReportOptions {
  readonly document: BoardDocument;
  /** Whether there is anything on the open board. */
  readonly isEmpty: () => boolean;
  /** Whether the open board has all files that it shows. */
  readonly isComplete: () => boolean;
  /** `problem`: why the board isn't saved. */
  readonly tell: (state: { keeping: SaveState; problem?: string | undefined }) => void;
}

/** Tells the teacher whether her board is saved in the browser's store. */
export class SaveReport {
  readonly #options: SaveReportOptions;
  /** Whether the page began with an empty board because the last one can't be read. */
  #isLastUnreadable = false;

  constructor(options: SaveReportOptions) {
    this.#options = options;
  }

  /** Called when another board has opened. */
  opened(): void {
    this.#isLastUnreadable = false;
  }

  /** Called with the error if the store refuses data, and with undefined once everything is stored. */
  kept(problem: unknown): void {
    const { document, isEmpty, isComplete, tell } = this.#options;
    if (problem === undefined) {
      const ofEmpty = this.#isLastUnreadable ? 'unreadable' : 'new';
      tell({ keeping: isEmpty() ? ofEmpty : isComplete() ? 'saved' : 'incomplete', problem: undefined });
      return;
    }
    console.error('The browser’s store didn’t keep the board:', problem);
    const isFull = (problem as DOMException).name === 'QuotaExceededError';
    // The refused data is written again soon.
    if (isFull) document.makeRoom().catch((error) => console.warn('There is no more room:', error));
    tell({ keeping: isFull ? 'full' : 'notSaved', problem: String((problem as Error).message ?? problem) });
  }

  /** Called if the teacher's last board can't be read, so that she gets an empty one. */
  unreadable(error: unknown): void {
    console.error('The kept board can’t be read:', error);
    this.#isLastUnreadable = true;
    this.#options.tell({ keeping: 'unreadable' });
  }
}
