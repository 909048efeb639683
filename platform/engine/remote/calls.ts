/** A call of one of the other side's functions. */
interface Call {
  readonly id: number;
  readonly name: string;
  readonly argument: unknown;
}

export interface Answer {
  readonly id: number;
  readonly result?: unknown;
  /** The error, if the function has failed. */
  readonly error?: unknown;
}

/** Functions that one side offers, by their names. */
export type Calls<Offered> = { readonly [Name in keyof Offered]: (argument: never) => unknown };

/** One end of a connection on which both sides can make calls. */
export interface MessageEndpoint {
  postMessage(message: unknown, transfer: Transferable[]): void;
  onmessage: ((event: MessageEvent) => void) | null;
}

/** Answers calls from the other side. Returns a function that makes calls to it. */
export function connectCalls(
  talk: MessageEndpoint,
  offered: Calls<object>,
): (name: string, argument: unknown) => Promise<unknown> {
  const waiting = new Map<number, { resolve(result: unknown): void; reject(error: unknown): void }>();
  let asked = 0;

  async function answer({ id, name, argument }: Call): Promise<void> {
    let said: Answer;
    try {
      said = { id, result: await (offered as Record<string, (argument: unknown) => unknown>)[name]!(argument) };
    } catch (error) {
      said = { id, error: error instanceof Error ? error : new Error(String(error)) };
    }
    talk.postMessage(said, said.result instanceof ImageBitmap ? [said.result] : []);
  }

  talk.onmessage = ({ data }: MessageEvent<Call | Answer>) => {
    if ('name' in data) {
      void answer(data);
      return;
    }
    const { resolve, reject } = waiting.get(data.id) ?? {};
    waiting.delete(data.id);
    if (data.error === undefined) resolve?.(data.result);
    else reject?.(data.error);
  };

  return (name, argument) =>
    new Promise((resolve, reject) => {
      asked += 1;
      waiting.set(asked, { resolve, reject });
      talk.postMessage({ id: asked, name, argument } satisfies Call, []);
    });
}
