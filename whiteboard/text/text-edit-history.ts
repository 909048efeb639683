import type { TextSelection } from '#platform/engine';

/** A whole text, as it was between two edits. */
export interface TextEditState {
  richText: string;
  selection: TextSelection;
}

/** All states together may take so many code units. */
const room = (10 * 1024 * 1024) / 2;

/** The states of the text in focus. It begins anew with every text, and its last state is the one that shows. */
export class TextEditHistory {
  readonly #done: TextEditState[];
  #undone: TextEditState[] = [];

  constructor(first: TextEditState) {
    this.#done = [first];
  }

  /** Keeps a state if it says something new. */
  capture(state: TextEditState): void {
    if (state.richText === this.#done.at(-1)!.richText) return;
    this.#done.push(state);
    this.#undone = [];
    if (this.#done.length > Math.max(1, room / state.richText.length)) this.#done.shift();
  }

  /** Answers the state to go back to. What is there now comes back with `redo`. */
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
