/*
 * Posts frames to other windows and decides which received messages become frames for the handler.
 * A channel's peer is known from two sources: the registered description, with an origin and a
 * function that finds the window, and the window bound after a handshake. A received message
 * passes `#receive`, then `#isAllowed`, which uses `verifyPeer`. Sending needs a registered peer,
 * as a binding alone has no origin, unless the frame answers a received one.
 */
import { isOpeningRequest, type MessageEnvelope } from '../protocol/index.ts';
import { localDomain } from '../util/index.ts';
import { type HostPage, hostPage } from './host-page.ts';
import type { FrameHandler, MessageTransport, PeerCheck, PeerDescription } from './transport.ts';

interface PeerWindow {
  postMessage(frame: MessageEnvelope, targetOrigin: string): void;
}

/** Transfers frames by window messages between a page and the frames in it. */
export class MessageTransportWeb implements MessageTransport {
  readonly type = 'window-message';
  readonly #page: HostPage;
  readonly #peers = new Map<string, Required<PeerDescription>>();
  readonly #bindings = new Map<string, unknown>();
  #handler: FrameHandler | undefined;

  constructor(page: HostPage = hostPage()) {
    this.#page = page;
  }

  async initialize(): Promise<void> {
    this.#page.addEventListener?.('message', this.#receive);
  }

  destroy(): void {
    this.#page.removeEventListener?.('message', this.#receive);
    this.#peers.clear();
    this.#bindings.clear();
  }

  onMessage(handler: FrameHandler): void {
    this.#handler = handler;
  }

  getPeerOrigin(channelId: string): string {
    return this.#peers.get(channelId)?.origin ?? localDomain();
  }

  /**
   * A peer without `resolveWindow` isn't stored, and an earlier registration of the channel stays
   * in force.
   */
  registerPeer(channelId: string, { origin, resolveWindow }: PeerDescription): void {
    if (resolveWindow) this.#peers.set(channelId, { origin, resolveWindow });
    else console.warn(`MessageTransportWeb: peer for channel "${channelId}" missing resolveWindow`);
  }

  unregisterPeer(channelId: string): void {
    this.#peers.delete(channelId);
    this.#bindings.delete(channelId);
  }

  bindPeer(channelId: string, source: unknown): void {
    if (source) this.#bindings.set(channelId, source);
  }

  verifyPeer(channelId: string, frame: MessageEnvelope): PeerCheck {
    // The window is looked up for each frame, because it can change while the channel lives. The
    // binding counts only while no registered window is found.
    const expected = this.#peers.get(channelId)?.resolveWindow() ?? this.#bindings.get(channelId);
    if (!expected) return 'unbound';
    return frame.source === expected ? 'verified' : 'mismatch';
  }

  send(channelId: string, frame: MessageEnvelope, answering?: MessageEnvelope): void {
    if (answering?.source) {
      const { origin, source } = answering;
      // `postMessage` doesn't accept `null` as a target origin, so a sender with that origin is
      // answered with `*`.
      (source as PeerWindow).postMessage(frame, origin && origin !== 'null' ? origin : '*');
      return;
    }
    const peer = this.#peers.get(channelId);
    const window = peer?.resolveWindow() as PeerWindow | undefined;
    if (!peer) console.warn(`MessageTransportWeb: no peer registered for channel "${channelId}"`);
    else if (!window) console.warn(`MessageTransportWeb: peer window unavailable for channel "${channelId}"`);
    else window.postMessage(frame, peer.origin);
  }

  /**
   * An arrow function in a field, so that `destroy` removes the very function that `initialize`
   * added, and `this` is right when the page calls it.
   */
  readonly #receive = ({ data, origin, source }: { data?: unknown; origin?: string; source?: unknown }): void => {
    if (source === this.#page && origin === localDomain()) return;
    // The event's origin and source come last, so they replace whatever the message claims. Data
    // that isn't an object spreads without an error and is then dropped for lack of an id.
    const frame = { ...(data as MessageEnvelope), origin, source };
    if (!frame.id || !frame.channel || !this.#isAllowed(frame.channel, frame)) return;
    this.#handler?.(frame);
  };

  /** Whether to accept a frame. An unexpected origin may only request a connection, so that it gets a refusal. */
  #isAllowed(channelId: string, frame: MessageEnvelope): boolean {
    const expected = this.#peers.get(channelId)?.origin;
    const { origin } = frame;
    if (expected && expected !== '*' && expected !== 'null' && origin !== 'null' && origin !== expected) {
      console.warn(
        `MessageTransportWeb: dropping message — origin mismatch for "${channelId}" (expected ${expected}, got ${origin})`,
      );
      return false;
    }
    // With a matching origin, a different window still gets no further than an opening request.
    return isOpeningRequest(frame) || this.verifyPeer(channelId, frame) === 'verified';
  }
}
