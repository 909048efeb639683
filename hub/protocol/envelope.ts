/** The version of the protocol. Frames without a version count as this one. */
export const PROTOCOL_VERSION = 1;

/** The protocol's own message types; every other type is an application message named `<area>.<verb>`. */
export const MessageType = {
  Ping: 'qvn.v1.ping',
  PingResponse: 'qvn.v1.pingResponse',
  HandshakeRequest: 'qvn.v1.requestHandshake',
  HandshakeResponse: 'qvn.v1.handshakeResponse',
  TokenRequest: 'qvn.v1.tokenRequest',
  TokenGrant: 'qvn.v1.tokenGrant',
  HandshakeRejected: 'qvn.v1.handshakeRejected',
  /** Never sent: a peer dispatches it to itself when its channel has opened. */
  ChannelOpened: 'qvn.v1.channelOpened',
  ChannelClosing: 'qvn.v1.channelClosing',
  InvokeRequest: 'qvn.v1.invoke.request',
  InvokeResponse: 'qvn.v1.invoke.response',
  Subscribe: 'qvn.v1.subscribe',
  Unsubscribe: 'qvn.v1.unsubscribe',
} as const;

export type RejectionReason = 'unknown-channel' | 'binding-mismatch' | 'token-expired' | 'token-invalid';

/** One frame of a hub channel. Transports get it as an object, not as bytes. */
export interface MessageEnvelope {
  v: number;
  id: string;
  /** The sender's clock, in milliseconds since the epoch. */
  ts: number;
  type: string;
  /** Missing only in a topic's frame that the hub hasn't distributed yet. */
  channel?: string;
  topic?: string;
  /** The correlation id, which a response has in common with its request. */
  cid?: string;
  /** The channel that caused a topic frame; it never gets the frame back. */
  from?: string;

  /** Plain channels only. */
  data?: unknown;
  /** Encrypted channels only, as is `secureData`. */
  initVector?: Bytes;
  secureData?: Bytes;

  /** Only before the channel is open. */
  token?: string;
  publicKey?: Bytes;
  reason?: string;

  /** Set by the receiving transport: the sender's origin, and the transport's handle for it. */
  origin?: string;
  source?: unknown;
}

/** Whether a frame requests a connection. A page to which the channel isn't bound may send nothing else on it. */
export function isOpeningRequest({ type }: MessageEnvelope): boolean {
  return type === MessageType.TokenRequest || type === MessageType.HandshakeRequest;
}

export type Bytes = Uint8Array<ArrayBuffer>;
