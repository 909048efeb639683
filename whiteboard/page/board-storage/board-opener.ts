import type { BoardDocument } from '../board/board-document.ts';
import type { CurrentBoard } from './current-board.ts';
import type { JournalWriter } from './journal-writer.ts';

interface BoardOpenerOptions {
  readonly document: BoardDocument;
  readonly screen: () => CurrentBoard;
  /** Asks whether the others on a shared board may see what the teacher is about to open. */
  readonly showOthers: () => Promise<boolean>;
  readonly opened: () => void;
}

/**
 * Brings boards onto the screen. Each comes there in one moment. What takes time, such as reading it, comes before, and
 * counts only if the teacher hasn't asked for another board meanwhile.
 */
export class BoardOpener {
  readonly #options: BoardOpenerOptions;
  #request: object | undefined;

  constructor(options: BoardOpenerOptions) {
    this.#options = options;
  }

  /** Identifies the last time that the teacher has asked for another board. Undefined if she never has. */
  get request(): object | undefined {
    return this.#request;
  }

  /** Whether the board on the screen is shared. */
  get isShared(): boolean {
    return this.#options.document.project.collaboration?.isOn === true;
  }

  /** Whether the page still shows its first, empty board, and the teacher is neither writing nor recording there. */
  async isUnused(): Promise<boolean> {
    const { document, screen } = this.#options;
    const isFirst = () => screen().board === undefined;
    if (isFirst()) await document.whenHandsRest();
    return isFirst() && !document.isInUse;
  }

  /** Opens none of the boards that the teacher has asked for and that are still being read. */
  cancel(): void {
    this.#request = {};
  }

  /**
   * Opens the board that the teacher has asked for. Returns false if she has asked for another one while it was being
   * read, or doesn't want to show it to the others on a shared board.
   */
  open(read: () => JournalWriter | Promise<JournalWriter>): Promise<boolean> {
    const { document, screen, showOthers } = this.#options;
    const request = {};
    this.#request = request;
    const isLast = () => this.#request === request;
    return this.openIf(read, async ({ board }) => {
      let isForOthers = board.isEmpty;
      const mayOpen = async () => {
        if (!this.isShared || isForOthers) return isLast();
        isForOthers = isLast() && (await showOthers());
        return isForOthers && isLast();
      };
      // A recording goes on if she cancels. While it ends, she may begin to share the board.
      if (!(await mayOpen())) return false;
      await document.endRecording();
      if (!(await mayOpen())) return false;
      // Lines that she has drawn before the last board was read are a board of their own.
      document.endDrawing();
      if (!screen().board && !document.project.isEmpty) screen().keepPresent();
      return true;
    });
  }

  /** Reads a board, and shows it if it may be shown then. Otherwise passes it to `refuse`. Returns whether it is shown. */
  async openIf(
    read: () => JournalWriter | Promise<JournalWriter>,
    mayOpen: (next: JournalWriter) => boolean | Promise<boolean>,
    refuse = (next: JournalWriter): unknown => this.#options.screen().drop(next),
  ): Promise<boolean> {
    const next = await read();
    const isOpening = await mayOpen(next);
    if (isOpening) this.#show(next);
    else await refuse(next);
    return isOpening;
  }

  #show(next: JournalWriter): void {
    const { document, screen, opened } = this.#options;
    // Lines that were drawn before the first board was read are added to it.
    const drawn = screen().board ? [] : document.copyContents();
    // Another state of the same board has the same slides, and the teacher stays where she is.
    const slide = next.slide ?? document.slide;
    screen().show(next);
    document.lay(drawn, slide);
    if (slide !== undefined) void document.showSlide(slide);
    opened();
  }
}
