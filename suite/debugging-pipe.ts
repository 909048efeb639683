import type { Readable, Writable } from 'node:stream';
import { Emitter } from '#common';

/** Timeout of a command. */
const timeout = 10_000;

interface Pending {
  resolve(result: never): void;
  reject(error: Error): void;
}

/** A page of the browser, or another of its targets. */
export interface Target {
  targetId: string;
  type: string;
  url: string;
}

/** Events that the browser sends after they were enabled. */
interface BrowserEvents {
  'Target.targetCreated': [{ targetInfo: Target }];
  'Target.targetInfoChanged': [{ targetInfo: Target }];
  'Target.targetDestroyed': [{ targetId: string }];
}

/** Speaks a browser's debugging protocol over two pipes: JSON messages, each terminated by a zero byte. */
export class DebuggingPipe extends Emitter<BrowserEvents> {
  readonly #toBrowser: Writable;
  readonly #pending = new Map<number, Pending>();
  #lastId = 0;

  constructor(toBrowser: Writable, fromBrowser: Readable) {
    super();
    this.#toBrowser = toBrowser;
    let received: Buffer[] = [];
    fromBrowser.on('data', (chunk: Buffer) => {
      let rest = chunk;
      for (let end = rest.indexOf(0); end >= 0; end = rest.indexOf(0)) {
        this.#receive(Buffer.concat([...received, rest.subarray(0, end)]).toString());
        received = [];
        rest = rest.subarray(end + 1);
      }
      received.push(rest);
    });
  }

  send<Result>(method: string, params: object = {}, sessionId?: string): Promise<Result> {
    this.#lastId += 1;
    const id = this.#lastId;
    return new Promise<Result>((resolve, reject) => {
      const late = () => reject(new Error(`The browser doesn't answer "${method}"`));
      const timer = setTimeout(late, timeout).unref();
      this.#pending.set(id, {
        resolve(result) {
          clearTimeout(timer);
          resolve(result);
        },
        reject,
      });
      this.#toBrowser.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    }).finally(() => this.#pending.delete(id));
  }

  #receive(text: string): void {
    const { id, method, params, result, error } = JSON.parse(text);
    if (method) this.emit(method, params);
    else if (error) this.#pending.get(id)?.reject(new Error(error.message));
    else this.#pending.get(id)?.resolve(result as never);
  }
}
