import type { WebSocket } from 'ws';
import { decode, encode, type FromPage, type ToPage } from '#platform/shell/wire';
import type { Log } from '../announcer.ts';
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
export function connectPage(socket: WebSocket, view: DeskView, hostname: string, locations: Locations, log: Log): void {
  const root = locations.toReal(hostname, '/');
  const link = new SocketLink(socket, root.startsWith('file:') ? 'file:' : new URL(root).origin);
  view.connect(link);
  socket.on('message', (data: Buffer) => {
    try {
      view.receive(makeReal(decode<FromPage>(data.toString()), hostname, locations), link);
    } catch (error) {
      // A page may say anything, and no page may end the suite.
      log.error(`What page ${view.id} said can't be dealt with:`, error);
    }
  });
  socket.on('close', () => view.disconnect(link));
  socket.on('error', () => socket.terminate());
}

/** A document names any address that it wants a window for, but of itself only where on its own host it lies. */
function makeReal(message: FromPage, hostname: string, locations: Locations): FromPage {
  if (message.type === 'window-open') return { ...message, url: locations.nameReal(message.url) };
  if (message.type !== 'started' && message.type !== 'loaded' && message.type !== 'url') return message;
  const { pathname, search, hash } = new URL(message.url);
  return { ...message, url: locations.toReal(hostname, `${pathname}${search}${hash}`) };
}
