import type { Remover } from '#common';
import type { ByteLane } from './byte-lane.ts';
import type { AcceptLaneOptions, PipeCharacteristics } from './lane-multiplexer.ts';
import type { RemoteEnvelope } from './remote-envelope.ts';

export interface ConnectionInfo {
  /** The link runs through a relay. */
  relayed?: boolean;
}

/** One end of a link between two hubs. */
export interface PeerConnection {
  readonly state: 'open' | 'closing' | 'closed';
  /** Does nothing unless the link is open. */
  send(frame: RemoteEnvelope): void;
  onFrame(handler: (frame: RemoteEnvelope) => void): Remover;
  onClose(handler: () => void): Remover;
  close(): void;

  /** Calls back once the other end has got everything sent so far, and never when the link ends before that. */
  onceReceived?(callback: () => void): void;
  /** The link broke: neither end has closed it. */
  readonly dropped?: boolean;
  readonly closeCause?: string;
  getConnectionInfo?(): Promise<ConnectionInfo>;

  openByteLane?(label: string): Promise<ByteLane>;
  acceptByteLane?(label: string, options?: AcceptLaneOptions): Promise<ByteLane>;
  readonly pipeCharacteristics?: PipeCharacteristics;
}

export interface DialStatus {
  kind: string;
  untilMs?: number;
}

export interface DialAttempt {
  attempt: number;
  signal: AbortSignal;
  onStatus(status: DialStatus): void;
}

/** Makes a link; called anew for every attempt. */
export type Dial = (attempt: DialAttempt) => Promise<PeerConnection>;

export interface PendingJoin {
  connectionId: string;
  hubId?: string;
}

/** Where links of other hubs come in. Those members that can be missing belong to listeners with a broker behind them. */
export interface PeerListener {
  readonly address: string;
  onAccept(handler: (connection: PeerConnection) => void): Remover;
  close(): void | Promise<void>;
  pendingJoins?(): readonly PendingJoin[];
  approveJoin?(connectionId: string): boolean | Promise<boolean>;
  denyJoin?(connectionId: string): boolean | Promise<boolean>;
  onPendingJoinsChange?(callback: () => void): Remover;
  onConnectionBrokerDown?(callback: (down: { reason: string }) => void): Remover;
}

export interface LinkOptions {
  /** The same on both ends. */
  maxPayloadBytes?: number;
}

export interface HeartbeatOptions {
  /** A link whose other end leaves a ping unanswered for so long is dead. */
  pingIntervalMs?: number;
}

export interface ListenAddress {
  /** 0 takes a free one. */
  port?: number;
  host?: string;
}

export interface PeerTransport {
  connect(url: string, options?: LinkOptions & HeartbeatOptions): Promise<PeerConnection>;
  listen(address: ListenAddress, options?: LinkOptions & HeartbeatOptions): Promise<PeerListener>;
}
