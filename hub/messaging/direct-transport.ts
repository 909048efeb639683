/*
 * Links two transports so that what one sends reaches the other's handler. Each frame is copied
 * and stamped with its sender's origin and instance, and verifyPeer() later compares that instance
 * with the linked one. After destroy(), a transport neither sends nor accepts a handler.
 */
import type { MessageEnvelope } from '../protocol/index.ts';
import { localDomain } from '../util/index.ts';
import type { FrameHandler, MessageTransport, PeerCheck } from './transport.ts';

/** Connects two messaging services in one process. Transports of this kind exist only in pairs. */
export class MessageTransportDirect implements MessageTransport {
  readonly type = 'direct';
  readonly origin: string;
  #peer: MessageTransportDirect | undefined;
  #handler: FrameHandler | undefined;
  #destroyed = false;

  constructor(origin: string = localDomain()) {
    this.origin = origin;
  }

  static createPair({ originA, originB }: { originA?: string; originB?: string } = {}) {
    const pair = [new MessageTransportDirect(originA), new MessageTransportDirect(originB)] as const;
    pair[0].#peer = pair[1];
    pair[1].#peer = pair[0];
    return pair;
  }

  async initialize(): Promise<void> {}

  destroy(): void {
    this.#destroyed = true;
    this.#handler = undefined;
  }

  /** Delivers a frame in the next microtask, unless the peer has been destroyed by then. */
  send(channelId: string, frame: MessageEnvelope): void {
    const peer = this.#peer;
    // Checks the sender only now, so a frame that is already queued still arrives if the sender is
    // destroyed afterwards.
    if (!peer || this.#destroyed) return;
    const stamped = { ...frame, channel: frame.channel ?? channelId, origin: this.origin, source: this };
    queueMicrotask(() => peer.#handler?.(stamped));
  }

  onMessage(handler: FrameHandler): void {
    // A handler set after destroy() would make the peer's frames arrive again.
    if (!this.#destroyed) this.#handler = handler;
  }

  getPeerOrigin(): string {
    return this.#peer?.origin ?? this.origin;
  }

  verifyPeer(_channelId: string, frame: MessageEnvelope): PeerCheck {
    // The first test matters for an instance created without a pair: its missing peer would
    // otherwise equal a frame's missing source and count as verified.
    return this.#peer && frame.source === this.#peer ? 'verified' : 'mismatch';
  }
}
