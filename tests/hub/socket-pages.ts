import type { Server } from 'node:http';
import { type WebSocket, WebSocketServer } from 'ws';
import { Emitter, type Remover } from '#common';
import type { HubIpc, HubPage } from '#hub';
import { decode, encode } from '#platform/shell/wire';

export interface SocketMessage {
  channel: string;
  payload: unknown;
}

type Sender = { readonly view: HubPage };

/** A page and its socket. A reloaded page comes back under its name, as a desktop's page view does. */
class SocketPage extends Emitter<{ destroyed: [] }> implements HubPage {
  destroyed = false;
  #socket: WebSocket | undefined;

  constructor(readonly id: number) {
    super();
  }

  take(socket: WebSocket): void {
    this.#socket?.close();
    this.#socket = socket;
  }

  send(channel: string, payload: unknown): void {
    this.#socket?.send(encode({ channel, payload } satisfies SocketMessage));
  }

  destroy(): void {
    this.destroyed = true;
    this.#socket?.close();
    this.emit('destroyed');
  }
}

/** The named channels of a main process, over one WebSocket for each page. */
export class SocketPages implements HubIpc {
  readonly #pages = new Map<string, SocketPage>();
  readonly #channels = new Emitter<Record<string, [sender: Sender, payload: unknown]>>();

  constructor(server: Server) {
    new WebSocketServer({ server }).on('connection', (socket, { url = '/' }) => {
      const page = this.page(decodeURIComponent(url.slice(1)));
      page.take(socket);
      socket.on('message', (data: Buffer, isBinary) => {
        const { channel, payload } = decode<SocketMessage>(isBinary ? data : data.toString());
        this.#channels.emit(channel, { view: page }, payload);
      });
    });
  }

  send(page: SocketPage, channel: string, payload: unknown): void {
    page.send(channel, payload);
  }

  listen(channel: string, listener: (sender: Sender, payload: unknown) => void): Remover {
    return this.#channels.on(channel, listener);
  }

  page(name: string): SocketPage {
    const page = this.#pages.get(name) ?? new SocketPage(this.#pages.size + 1);
    this.#pages.set(name, page);
    return page;
  }

  close(name: string): void {
    this.#pages.get(name)?.destroy();
    this.#pages.delete(name);
  }
}
