import type { WebSocket } from 'ws';
import { decode, encode, type FromPage, type ToPage } from '#platform/shell/wire';
import type { PageConnection, VirtualView } from '../desktop/view.ts';
import type { Log } from '../log.ts';
import type { AddressMap } from './address-map.ts';

/** The socket of one document. */
class PageSocket implements PageConnection {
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

/** Connects a document's socket to its view. `hostname` is the document's host, as the browser reports it. */
export function connectPage(
  socket: WebSocket,
  view: VirtualView,
  hostname: string,
  addressMap: AddressMap,
  log: Log,
): void {
  const root = addressMap.toReal(hostname, '/');
  const link = new PageSocket(socket, root.startsWith('file:') ? 'file:' : new URL(root).origin);
  view.connect(link);
  socket.on('message', (data: Buffer, isBinary) => {
    try {
      view.receive(makeReal(decode<FromPage>(isBinary ? data : data.toString()), hostname, addressMap), link);
    } catch (error) {
      // A page may send anything, and must not be able to crash the suite.
      log.error(`What page ${view.id} said can't be dealt with:`, error);
    }
  });
  socket.on('close', () => view.disconnect(link));
  socket.on('error', () => socket.terminate());
}

/**
 * Replaces the address in a message by the real one. A document may ask for a window with any address, but for its own
 * address it only reports the path: the host comes from the browser.
 */
function makeReal(message: FromPage, hostname: string, addressMap: AddressMap): FromPage {
  if (message.type === 'window-open') return { ...message, url: addressMap.nameReal(message.url) };
  if (message.type !== 'started' && message.type !== 'loaded' && message.type !== 'url') return message;
  const { pathname, search, hash } = new URL(message.url);
  return { ...message, url: addressMap.toReal(hostname, `${pathname}${search}${hash}`) };
}
