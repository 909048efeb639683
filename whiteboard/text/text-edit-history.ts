import type { TextSelection } from '#platform/engine';

/** The whole text between two edits. */
export interface TextEditState {
  richText: string;
  selection: TextSelection;
}

/** Maximum length of all states together (UTF-16 code units). */
const room = (10 * 1024 * 1024) / 2;

/** The undo history of the text that is edited. Each text has its own, and the last state is the current one. */
export class TextEditHistory {
  readonly #done: TextEditState[];
  #undone: TextEditState[] = [];

  constructor(first: TextEditState) {
    this.#done = [first];
  }

  /** Adds a state if the text has changed. */
  capture(state: TextEditState): void {
    if (state.richText === this.#done.at(-1)!.richText) return;
    this.#done.push(state);
    this.#undone = [];
    if (this.#done.length > Math.max(1, room / state.richText.length)) this.#done.shift();
  }

  /** Returns the previous state. `redo` restores the current one. */
  undo(current: TextEditState): TextEditState | undefined {
    this.capture(current);
    if (this.#done.length < 2) return undefined;
    this.#undone.push(this.#done.pop()!);
    return this.#done.at(-1);
  }

  redo(current: TextEditState): TextEditState | undefined {
    this.capture(current);
    const state = this.#undone.pop();
    if (state) this.#done.push(state);
    return state;
  }
}
