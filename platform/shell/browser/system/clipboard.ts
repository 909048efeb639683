import type { Clipboard } from '#platform/shell';
import type { ScreenQuestions } from './screen-questions.ts';

/** The clipboard of the machine that shows the screen. */
export class ScreenClipboard implements Clipboard {
  readonly #questions: ScreenQuestions;

  constructor(questions: ScreenQuestions) {
    this.#questions = questions;
  }

  writeImage(png: Uint8Array): Promise<void> {
    return this.#questions.ask('copy', { png });
  }
}
