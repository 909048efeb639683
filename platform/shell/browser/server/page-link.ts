import type { WebSocket } from 'ws';
import { decode, encode, type FromPage, type ToPage } from '#platform/shell/wire';
import type { DeskView, PageLink } from '../desk/view.ts';
import type { Locations } from './locations.ts';

/** The socket of one document. Between it and the main process lie only the letters of the message. */
class SocketLink implements PageLink {
  readonly origin: string;
  readonly #socket: WebSocket;

  constructor(socket: WebSocket, origin: string) {
    this.#socket = socket;
    this.origin = origin;
  }

  send(message: ToPage): void {
    if (this.#socket.readyState === this.#socket.OPEN) this.#socket.send(encode(message));
  }

  close(): void {
    this.#socket.close();
  }
}

/** `hostname` is what the browser says of the document that opened the socket. */
export function connectPage(socket: WebSocket, view: DeskView, hostname: string, locations: Locations): void {
  const root = locations.toReal(hostname, '/');
  const link = new SocketLink(socket, root.startsWith('file:') ? 'file:' : new URL(root).origin);
  view.connect(link);
  socket.on('message', (data: Buffer) => view.receive(makeReal(decode<FromPage>(data.toString()), locations), link));
  socket.on('close', () => view.disconnect(link));
  socket.on('error', () => socket.terminate());
}

function makeReal(message: FromPage, locations: Locations): FromPage {
  return 'url' in message ? { ...message, url: locations.nameReal(message.url) } : message;
}
