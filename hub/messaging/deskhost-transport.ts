/*
 * Passes frames between a page and its bridge, and drops incoming ones that have no id or channel
 * or that this side sent itself. Sending notes a frame's id and time in a map, receiving looks the
 * id up there, and both purge old entries first. Incoming frames need initialize() for the
 * subscription and onMessage() for the handler; without a handler they are lost.
 */
import type { Remover } from '#common';
import type { MessageEnvelope } from '../protocol/index.ts';
import { localDomain } from '../util/index.ts';
import { hostPage, type MessagingBridge } from './host-page.ts';
import type { FrameHandler, MessageTransport } from './transport.ts';

const ECHO_MS = 30_000;

/** Connects a page to the main process through the bridge on its window. */
export class MessageTransportDeskhost implements MessageTransport {
  readonly type: string = 'deskhost';
  readonly #bridge: MessagingBridge | undefined;
  /** When each frame was sent, oldest first. Needed to recognise own frames, which the host may send back. */
  readonly #sent = new Map<string, number>();
  #handler: FrameHandler | undefined;
  #stop: Remover | undefined;

  constructor({ bridge = hostPage().qvnMessaging }: { bridge?: MessagingBridge } = {}) {
    this.#bridge = bridge;
  }

  async initialize(): Promise<void> {
    // Ends an earlier subscription first, because two of them would deliver each frame twice.
    this.#stop?.();
    this.#stop = this.#available().addEventListener((frame) => this.#receive(frame));
  }

  destroy(): void {
    this.#stop?.();
    this.#stop = undefined;
    this.#sent.clear();
  }

  send(_channelId: string, frame: MessageEnvelope): void {
    const bridge = this.#available();
    // Noted before posting, so that a copy that comes back during postMessage() is already
    // recognised.
    if (frame.id) {
      this.#forgetOld();
      this.#sent.set(frame.id, Date.now());
    }
    const origin = localDomain();
    bridge.postMessage({ ...frame, origin, source: origin }, origin);
  }

  onMessage(handler: FrameHandler): void {
    this.#handler = handler;
  }

  getPeerOrigin(): string {
    return localDomain();
  }

  #receive(frame: MessageEnvelope): void {
    if (!frame?.id || !frame.channel) {
      console.debug('handleMessageEvent: dropped - missing id or channel');
      return;
    }
    this.#forgetOld();
    if (this.#sent.has(frame.id)) {
      console.debug('handleMessageEvent: dropped - echo prevention', frame.id, frame.channel);
      return;
    }
    this.#handler?.(frame);
  }

  #forgetOld(): void {
    const limit = Date.now() - ECHO_MS;
    for (const [id, time] of this.#sent) {
      // Stops at the first entry that is young enough. An id sent at 100,000 is kept at 129,999,
      // where the limit is 99,999, and deleted at 130,000.
      if (time > limit) return;
      this.#sent.delete(id);
    }
  }

  #available(): MessagingBridge {
    if (!this.#bridge) throw new Error('Deskhost messaging is not available');
    return this.#bridge;
  }
}

/** The same transport with another type name. */
export class MessageTransportNative extends MessageTransportDeskhost {
  override readonly type: string = 'native';
}
