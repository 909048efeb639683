import type { Answer, FromScreen, Question, QuestionName, ToScreen } from '#platform/shell/wire';

type Asked = Extract<ToScreen, { type: 'ask' }>;
type Answered = Extract<FromScreen, { type: 'answer' | 'refusal' }>;

/** Requests to the screen. They fail if no screen is connected, or if it disconnects before it has replied. */
export class ScreenQuestions {
  /** Sends a request to the screen; undefined while none is connected. */
  send: ((question: Asked) => void) | undefined;
  readonly #waiting = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
  #lastId = 0;

  ask<Name extends QuestionName>(name: Name, question: Question<Name>): Promise<Answer<Name>> {
    if (!this.send) return Promise.reject(new Error('No screen shows the desktop'));
    this.#lastId += 1;
    const id = this.#lastId;
    const { send } = this;
    return new Promise((resolve, reject) => {
      this.#waiting.set(id, { resolve: resolve as (value: unknown) => void, reject });
      send({ type: 'ask', id, name, question } as Asked);
    });
  }

  receive(message: Answered): void {
    const waiting = this.#waiting.get(message.id);
    this.#waiting.delete(message.id);
    if (message.type === 'answer') waiting?.resolve(message.value);
    else waiting?.reject(new Error(message.reason));
  }

  screenLeft(): void {
    this.send = undefined;
    for (const { reject } of this.#waiting.values()) reject(new Error('The screen that was asked is gone'));
    this.#waiting.clear();
  }
}
