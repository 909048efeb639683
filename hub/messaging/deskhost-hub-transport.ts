import { Emitter, type Remover } from '#common';
import { isOpeningRequest, type MessageEnvelope } from '../protocol/index.ts';
import { localDomain } from '../util/index.ts';
import type { FrameHandler, MessageTransport, PeerCheck } from './transport.ts';

/** A page, from the main process's point of view. Its id stays the same when it reloads. */
export interface HubPage {
  readonly id: number;
  readonly destroyed: boolean;
  once(event: 'destroyed', listener: () => void): unknown;
}

/** The main process's end of its named channels to the pages. */
export interface HubIpc {
  listen(channel: string, listener: (sender: { readonly view: HubPage }, ...args: unknown[]) => void): Remover;
  send(page: HubPage, channel: string, payload: { message: MessageEnvelope }): void;
}

export interface DeskhostHubOptions {
  ipc: HubIpc;
  /** From the pages to the main process. */
  inboundChannel: string;
  outboundChannel: string;
  debug?: boolean;
}

type ChannelListener = (channelId: string) => void;

/**
 * Connects many pages over one pair of named channels. Remembers which page uses which hub channel, and accepts
 * messages on a channel only from the page that it is bound to.
 */
export class MessageTransportDeskhostHub implements MessageTransport {
  readonly type = 'deskhost';
  readonly #options: DeskhostHubOptions;
  /** The page that last used a hub channel. */
  readonly #senders = new Map<string, HubPage>();
  readonly #bindings = new Map<string, HubPage>();
  readonly #events = new Emitter<{ connect: [channelId: string]; disconnect: [channelId: string] }>();
  #handler: FrameHandler | undefined;
  #stop: Remover | undefined;

  constructor(options: DeskhostHubOptions) {
    this.#options = options;
  }

  async initialize(): Promise<void> {
    const { ipc, inboundChannel } = this.#options;
    this.#stop?.();
    this.#stop = ipc.listen(inboundChannel, ({ view }, payload) => this.#receive(view, payload));
  }

  destroy(): void {
    this.#stop?.();
    this.#stop = undefined;
    this.#senders.clear();
    this.#bindings.clear();
    this.#events.removeAllListeners();
    this.#handler = undefined;
  }

  send(channelId: string, frame: MessageEnvelope, answering?: MessageEnvelope): void {
    const page = (answering?.source as HubPage | undefined) ?? this.#senders.get(channelId);
    const { ipc, outboundChannel } = this.#options;
    if (page && !page.destroyed) ipc.send(page, outboundChannel, { message: frame });
    else console.warn(`MessageTransportDeskhostHub: no live renderer for channel "${channelId}"`);
  }

  onMessage(handler: FrameHandler): void {
    this.#handler = handler;
  }

  getPeerOrigin(): string {
    return localDomain();
  }

  /** Listens for a new page on a channel that had another one, or none. */
  onChannelConnect(listener: ChannelListener): Remover {
    return this.#events.on('connect', listener);
  }

  /** Listens for the end of a channel's page. */
  onChannelDisconnect(listener: ChannelListener): Remover {
    return this.#events.on('disconnect', listener);
  }

  hasChannel(channelId: string): boolean {
    const sender = this.#senders.get(channelId);
    return sender !== undefined && !sender.destroyed;
  }

  bindPeer(channelId: string, source: unknown): void {
    const page = source as HubPage | undefined;
    if (page?.destroyed !== false) {
      console.warn(
        `MessageTransportDeskhostHub: refusing to bind channel "${channelId}" to a missing or destroyed page`,
      );
      return;
    }
    this.#bindings.set(channelId, page);
    this.#log('bound', channelId, page);
    page.once('destroyed', () => {
      if (this.#bindings.get(channelId) !== page) return;
      this.#bindings.delete(channelId);
      this.#log('binding dropped', channelId, page);
    });
    if (this.#senders.get(channelId) !== page) this.#speakFor(channelId, page);
  }

  verifyPeer(channelId: string, { source }: MessageEnvelope): PeerCheck {
    const bound = this.#bindings.get(channelId);
    if (!bound) return 'unbound';
    return source === bound && !bound.destroyed ? 'verified' : 'mismatch';
  }

  unregisterPeer(channelId: string): void {
    this.#senders.delete(channelId);
    this.#bindings.delete(channelId);
  }

  #receive(page: HubPage, payload: unknown): void {
    const message = (payload as { message?: MessageEnvelope } | undefined)?.message;
    if (!message?.id || !message.channel) return;
    const { channel } = message;
    const bound = this.#bindings.get(channel);
    if (this.#senders.get(channel) !== page && (!bound || bound === page)) {
      this.#speakFor(channel, page);
      this.#log('sender learned', channel, page);
      this.#events.emit('connect', channel);
    }
    // Other pages may only request a connection, which is refused. They can't call anything.
    if (bound === page || isOpeningRequest(message)) {
      this.#handler?.({ ...message, origin: localDomain(), source: page });
    } else {
      this.#log('stranger ignored', channel, page);
    }
  }

  #speakFor(channelId: string, page: HubPage): void {
    this.#senders.set(channelId, page);
    page.once('destroyed', () => {
      if (this.#senders.get(channelId) !== page) return this.#log('stale destruction ignored', channelId, page);
      this.#senders.delete(channelId);
      this.#log('disconnected', channelId, page);
      this.#events.emit('disconnect', channelId);
    });
  }

  #log(event: string, channelId: string, page: HubPage): void {
    const { debug, inboundChannel } = this.#options;
    if (debug) console.log(`🔌 DESKHOST-HUB[${inboundChannel}]:`, event, channelId, page.id);
  }
}
