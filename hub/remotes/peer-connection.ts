import type { Remover } from '#common';
import type { ByteLane } from './byte-lane.ts';
import type { AcceptLaneOptions, PipeCharacteristics } from './lane-multiplexer.ts';
import type { RemoteEnvelope } from './remote-envelope.ts';

export interface ConnectionInfo {
  /** Whether the link uses a relay. */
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

  /** Calls back when the other end has received everything sent so far; never if the link ends before that. */
  onceReceived?(callback: () => void): void;
  /** Whether the link broke, and wasn't closed by either end. */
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

/** Creates a link. Called for each attempt. */
export type Dial = (attempt: DialAttempt) => Promise<PeerConnection>;

export interface PendingJoin {
  connectionId: string;
  hubId?: string;
}

/** Accepts links from other hubs. The optional members only exist in listeners with a broker. */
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
  /** Must be the same on both ends. */
  maxPayloadBytes?: number;
}

export interface HeartbeatOptions {
  /** How often the other end is pinged. A link without a response by the next ping is closed. */
  pingIntervalMs?: number;
}

export interface ListenAddress {
  /** 0 chooses a free port. */
  port?: number;
  host?: string;
}

export interface PeerTransport {
  connect(url: string, options?: LinkOptions & HeartbeatOptions): Promise<PeerConnection>;
  listen(address: ListenAddress, options?: LinkOptions & HeartbeatOptions): Promise<PeerListener>;
}
