import type { AddressInfo } from 'node:net';
import { WebSocketServer } from 'ws';

/** A contact: its place as fractions of the window, and whether a finger, a pen or an eraser touches. */
export interface Touch {
  id: number;
  x: number;
  y: number;
  type?: 'finger' | 'pen' | 'eraser';
  pressure?: number;
}

const types = { finger: 1, pen: 2, eraser: 3 };

/** Sends what a panel's touch server does: for each moment a bundle with every contact that is down. */
export class TouchServer {
  readonly port: number;
  readonly #server: WebSocketServer;
  #frame = 0;

  private constructor(server: WebSocketServer) {
    this.#server = server;
    this.port = (server.address() as AddressInfo).port;
  }

  /** Without a port any free one will do. */
  static async start(port = 0): Promise<TouchServer> {
    const server = new WebSocketServer({ host: '127.0.0.1', port });
    await new Promise((resolve) => server.once('listening', resolve));
    return new TouchServer(server);
  }

  get pages(): number {
    return this.#server.clients.size;
  }

  send(touches: readonly Touch[]): void {
    const bundle = encodeFrame(++this.#frame, touches);
    for (const page of this.#server.clients) page.send(bundle);
  }

  /** Lets go of every page first, as a server that fails does. */
  async stop(): Promise<void> {
    for (const page of this.#server.clients) page.terminate();
    await new Promise((resolve) => this.#server.close(resolve));
  }
}

export function encodeFrame(frame: number, touches: readonly Touch[]): Buffer {
  const sets = touches.map(({ id, x, y, type = 'finger', pressure = 0.5 }) =>
    message(',siffffffffi', ['set', id, x, y, 0, 0, 0, 10, 10, types[type], pressure]),
  );
  const alive = message(`,s${'i'.repeat(touches.length)}`, ['alive', ...touches.map(({ id }) => id)]);
  return encodeBundle([message(',ss', ['source', 'panel']), alive, ...sets, message(',si', ['fseq', frame])]);
}

export function encodeBundle(messages: readonly Buffer[]): Buffer {
  const elements = messages.flatMap((element) => [int(element.length), element]);
  return Buffer.concat([text('#bundle'), Buffer.alloc(8), ...elements]);
}

export function message(tags: string, args: readonly (string | number)[]): Buffer {
  const encoded = args.map((value, index) => {
    if (typeof value === 'string') return text(value);
    return tags[index + 1] === 'i' ? int(value) : float(value);
  });
  return Buffer.concat([text('/tuio/2Dcur'), text(tags), ...encoded]);
}

/** Ends with a zero and fills up four bytes. */
function text(value: string): Buffer {
  const bytes = Buffer.alloc(4 * Math.floor(value.length / 4) + 4);
  bytes.write(value, 'ascii');
  return bytes;
}

function int(value: number): Buffer {
  const bytes = Buffer.alloc(4);
  bytes.writeInt32BE(value);
  return bytes;
}

function float(value: number): Buffer {
  const bytes = Buffer.alloc(4);
  bytes.writeFloatBE(value);
  return bytes;
}
