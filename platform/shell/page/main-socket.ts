import { decode, type Encoded, encode, type FromPage, socketPaths, type ToPage } from '#platform/shell/wire';

type Handlers = { [Type in ToPage['type']]?: (message: Extract<ToPage, { type: Type }>) => void };

/** The page's socket to the main process. Messages sent before it is open are queued. */
export class MainSocket {
  readonly #socket: WebSocket;
  readonly #waiting: Encoded[] = [];
  readonly #calls = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
  #lastCall = 0;

  constructor(ticket: string, handlers: Handlers) {
    const scheme = location.protocol === 'https:' ? 'wss' : 'ws';
    this.#socket = new WebSocket(
      `${scheme}://${location.host}${socketPaths.page}?ticket=${encodeURIComponent(ticket)}`,
    );
    this.#socket.binaryType = 'arraybuffer';
    this.#socket.onopen = () => {
      for (const encoded of this.#waiting.splice(0)) this.#socket.send(encoded);
    };
    this.#socket.onclose = () => {
      for (const call of this.#calls.values()) call.reject(new Error('The main process is gone'));
      this.#calls.clear();
    };
    this.#socket.onmessage = ({ data }) => {
      const message = decode<ToPage>(data);
      if (message.type === 'answer') this.#settle(message.call)?.resolve(message.value);
      else if (message.type === 'refusal') this.#settle(message.call)?.reject(namedError(message));
      else (handlers[message.type] as ((message: ToPage) => void) | undefined)?.(message);
    };
  }

  send(message: FromPage): void {
    const encoded = encode(message);
    if (this.#socket.readyState === WebSocket.CONNECTING) this.#waiting.push(encoded);
    else this.#socket.send(encoded);
  }

  call(channel: string, args: readonly unknown[]): Promise<unknown> {
    if (this.#socket.readyState > WebSocket.OPEN) return Promise.reject(new Error('The main process is gone'));
    this.#lastCall += 1;
    const call = this.#lastCall;
    return new Promise((resolve, reject) => {
      this.send({ type: 'call', call, channel, args });
      this.#calls.set(call, { resolve, reject });
    });
  }

  #settle(call: number) {
    const waiting = this.#calls.get(call);
    this.#calls.delete(call);
    return waiting;
  }
}

function namedError({ name, message }: { name: string; message: string }): Error {
  return Object.assign(new Error(message), { name });
}
