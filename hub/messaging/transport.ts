import type { MessageEnvelope } from '../protocol/index.ts';

/** Whether a frame came from the peer that its channel is bound to; "unbound" if it isn't bound to any. */
export type PeerCheck = 'verified' | 'mismatch' | 'unbound';

export type FrameHandler = (frame: MessageEnvelope) => void;

export interface PeerDescription {
  origin: string;
  /** Returns the peer's present window, if it still exists. */
  resolveWindow?: () => unknown;
}

/** Transfers frames between a messaging service and the other end of its channels. */
export interface MessageTransport {
  /** The type name, which the tokens of its channels contain too. */
  readonly type: string;

  /** Starts the transport. Rejects if the host offers no messaging. */
  initialize(): Promise<void>;
  destroy(): void;
  /**
   * Sends a frame to the channel's peer; may throw. With `answering`, it goes to that frame's sender instead, which may
   * not belong to the channel.
   */
  send(channelId: string, frame: MessageEnvelope, answering?: MessageEnvelope): void;
  /** Sets the handler for received frames. There is only one. */
  onMessage(handler: FrameHandler): void;
  getPeerOrigin(channelId: string): string;

  registerPeer?(channelId: string, peer: PeerDescription): void;
  unregisterPeer?(channelId: string): void;
  /** Binds the channel to the peer that has completed the handshake. */
  bindPeer?(channelId: string, source: unknown): void;
  verifyPeer?(channelId: string, frame: MessageEnvelope): PeerCheck;
  onDisconnect?(handler: () => void): void;
}
