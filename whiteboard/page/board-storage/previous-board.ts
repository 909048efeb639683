import type { BoardDocument } from '../board/board-document.ts';

/**
 * Lets undo go on once no step on the board is left: it returns to the board that was open before, or cancels a new one
 * that hasn't opened yet.
 */
export class PreviousBoard {
  readonly #document: BoardDocument;
  readonly #open: (id: string) => Promise<void>;
  #id: string | undefined;
  /** The new board that hasn't opened yet, and what cancels it. */
  #awaited: { readonly board: string; readonly opening: AbortController } | undefined;

  /** `open` shows the board to which undo returns. */
  constructor(document: BoardDocument, open: (id: string) => Promise<void>) {
    this.#document = document;
    this.#open = open;
  }

  /** The board to which undo returns. */
  get id(): string | undefined {
    return this.#id;
  }

  /** Called when the board `opened` is shown, with the one to which undo can return. */
  set(id: string | undefined, opened: string): void {
    if (this.#awaited?.board === opened) this.#awaited = undefined;
    // An older board can open first. What is on it stays, too.
    if (this.#awaited) this.#document.project.editor.resetUndoAndRedoStack();
    this.#id = id;
    this.#offer();
  }

  /** Called when a board is shown from which undo returns to the same one as before, such as a second new one. */
  keep(opened: string): void {
    this.set(this.#id, opened);
  }

  /** Called when the board on the screen has been changed, so that undo stays on it. */
  forget(): void {
    if (this.#id === undefined) return;
    this.#id = undefined;
    this.#offer();
  }

  /**
   * Called when a new board must wait before it opens. Meanwhile undo reverts only what is drawn for the new board. When
   * nothing of that is left, it cancels the new board by the returned signal. The old board stays as it is.
   */
  awaitNew(board: string): AbortSignal {
    const opening = new AbortController();
    this.#awaited = { board, opening };
    this.#document.project.editor.resetUndoAndRedoStack();
    this.#offer();
    return opening.signal;
  }

  #offer(): void {
    const id = this.#id;
    const awaited = this.#awaited;
    const cancel = () => {
      awaited?.opening.abort();
      this.#awaited = undefined;
      this.#offer();
    };
    const goBack = id === undefined ? undefined : () => void this.#goBack(id);
    this.#document.project.editor.undoOpening = awaited ? cancel : goBack;
  }

  async #goBack(id: string): Promise<void> {
    // The user may press twice.
    this.#document.project.editor.undoOpening = undefined;
    try {
      await this.#open(id);
    } catch (error) {
      console.error('The board before can’t be shown:', error);
    } finally {
      this.#offer();
    }
  }
}
