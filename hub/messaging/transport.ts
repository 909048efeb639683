import type { MessageEnvelope } from '../protocol/index.ts';

/** Whether a frame came from the peer that its channel belongs to; "unbound" when it belongs to nobody yet. */
export type PeerCheck = 'verified' | 'mismatch' | 'unbound';

export type FrameHandler = (frame: MessageEnvelope) => void;

export interface PeerDescription {
  origin: string;
  /** The peer's window as it is now; it may have gone. */
  resolveWindow?: () => unknown;
}

/** Carries whole frames between a messaging service and the other end of its channels. */
export interface MessageTransport {
  /** Also stands in the tokens of the channels that it carries. */
  readonly type: string;

  /** Rejects when the host's messaging is missing. */
  initialize(): Promise<void>;
  destroy(): void;
  /**
   * Hands the frame to the channel's peer; may throw. With `answering` it goes to that frame's sender instead, who may
   * be a stranger to the channel.
   */
  send(channelId: string, frame: MessageEnvelope, answering?: MessageEnvelope): void;
  /** There is one handler; a new one takes its place. */
  onMessage(handler: FrameHandler): void;
  getPeerOrigin(channelId: string): string;

  registerPeer?(channelId: string, peer: PeerDescription): void;
  unregisterPeer?(channelId: string): void;
  /** Gives the channel to the peer that has passed the handshake. */
  bindPeer?(channelId: string, source: unknown): void;
  verifyPeer?(channelId: string, frame: MessageEnvelope): PeerCheck;
  onDisconnect?(handler: () => void): void;
}
