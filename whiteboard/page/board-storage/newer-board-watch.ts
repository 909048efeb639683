import { DebounceMode, Debouncer } from '#common';
import type { BoardDocument } from '../board/board-document.ts';
import type { BoardHost } from '../host/index.ts';
import type { ListedBoard } from './cloud-boards.ts';
import type { KeptBoard } from './journal.ts';
import { findNewer } from './newer-board.ts';
import { joinVersions, type Version } from './version.ts';

/**
 * If the cloud responds later than this after the page was opened or the teacher has come back to it, she is already
 * working. A newer board is then only offered, not opened.
 */
const openingTime = 10_000;
/** Minimum time between two looks at the cloud because the teacher has come back to the page. */
const returnInterval = 5_000;

interface NewerBoardWatchOptions {
  readonly host: BoardHost;
  readonly document: BoardDocument;
  /** Whose boards the page shows. */
  readonly owner: () => string;
  /** The board on the screen. Undefined while the teacher visits somebody else's. */
  readonly board: () => KeptBoard | undefined;
  /** Whether the board on the screen has been changed since it was shown. */
  readonly isTouched: () => boolean;
  /** Whether the board on the screen is shared. */
  readonly isShared: () => Promise<boolean>;
  /** All boards, the newest first. */
  readonly list: () => Promise<readonly ListedBoard[]>;
  /** Asks the cloud for the boards of the other computers. `follow` is called once they are known. */
  readonly look: () => Promise<void>;
  /** Returns the error if the board can't be saved. */
  readonly save: () => Promise<unknown>;
  /** Opens a newer board unless the teacher goes on with this one meanwhile. Returns whether it did. */
  readonly replace: (board: KeptBoard, newer: ListedBoard) => Promise<boolean>;
  readonly tell: (state: { newer: ListedBoard | undefined }) => void;
}

/** Notices what has changed elsewhere while the page was open: newer boards, and another teacher who has signed in. */
export class NewerBoardWatch {
  readonly #options: NewerBoardWatchOptions;
  #startedAt = 0;
  /** When the page last came into sight or got the focus. */
  #returnedAt = Number.NEGATIVE_INFINITY;
  readonly #returns = new Debouncer(returnInterval, DebounceMode.LATEST);
  #declined: Version = {};

  constructor(options: NewerBoardWatchOptions) {
    this.#options = options;
  }

  /** Called once the page has opened its first board. */
  start(): void {
    this.#startedAt = performance.now();
    const look = () =>
      void this.#lookOnReturn().catch((error) => console.error('The page can’t look at what has changed:', error));
    document.addEventListener('visibilitychange', look);
    // The suite's windows are never hidden, but they get the focus.
    addEventListener('focus', look);
  }

  /** Called when the teacher goes back from a newer state with this version. It doesn't open by itself again. */
  decline(version: Version): void {
    this.#declined = joinVersions(this.#declined, version);
  }

  /** Opens or offers a newer board, if the teacher has worked on another computer. */
  async follow(): Promise<void> {
    const { tell, document, isTouched, list, isShared, replace } = this.#options;
    const board = this.#options.board();
    if (!board) return tell({ newer: undefined });
    const now = performance.now();
    const { offered, wanted } = findNewer(board, await list(), {
      isOpening: now - this.#startedAt < openingTime && !isTouched(),
      hasReturned: now - this.#returnedAt < openingTime,
      declined: this.#declined,
    });
    const isOpened = wanted && !(await isShared()) && !document.isInUse && (await replace(board, wanted));
    tell({ newer: isOpened ? undefined : offered });
  }

  async #lookOnReturn(): Promise<void> {
    if (document.hidden) return;
    if (await this.#giveWay()) return;
    this.#returnedAt = performance.now();
    this.#returns.processEvent(() => void this.#options.look());
  }

  /**
   * Loads the page again if another teacher has signed in meanwhile, or this one has signed out. Whoever comes back to
   * the page would otherwise see the boards of the one before, and draw on them. Returns whether it did.
   */
  async #giveWay(): Promise<boolean> {
    const { host, document, owner, save } = this.#options;
    const { nextOwner } = host;
    if (nextOwner === undefined || nextOwner === owner()) return false;
    // A lesson that is still being shared or recorded goes on.
    if (document.isInUse || document.project.collaboration?.isOn) return false;
    if ((await save()) !== undefined) return false;
    location.reload();
    return true;
  }
}
