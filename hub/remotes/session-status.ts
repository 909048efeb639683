/*
 * Describes how a session's condition is reported: which role the hub has, what state it is in and
 * why. The types are plain data, told apart by their `kind` where they carry a reason. One helper
 * turns a caught error into such a reason.
 */
import type { PipeCharacteristics } from './lane-multiplexer.ts';
import { detailsOf } from './link-errors.ts';
import type { PendingJoin } from './peer-connection.ts';
import type { PeerDiagnostic } from './remote-router.ts';

export type ClientState = 'idle' | 'connecting' | 'connected' | 'reconnecting' | 'rejected' | 'detached' | 'superseded';

/**
 * The kinds that may carry a detail from an error. `reasonWithDetail` accepts only these, so a
 * kind such as `link-lost` can't be given one.
 */
type DetailedKind = 'dial-failed' | 'dial-rejected' | 'listen-failed' | 'resolver-failed' | 'internal-error';

/** The reason for a session's state. */
export type StatusReason =
  | { kind: 'awaiting-approval'; untilMs?: number }
  | { kind: 'auth-rejected'; code: string }
  | { kind: 'join-denied'; verdict: string }
  | { kind: 'mint-failed'; status?: number }
  | { kind: DetailedKind; detail?: string }
  | {
      kind:
        | 'superseded'
        | 'session-closed'
        | 'link-lost'
        | 'ice-failed'
        | 'identify-failed'
        | 'already-connected'
        | 'already-hosting'
        | 'invalid-request'
        | 'not-composed';
    };

export interface TransportKinds {
  host: string[];
  join: string[];
}

export interface BrokerRecord {
  code: string;
  endpoint?: string;
}

export type SessionMode = 'local' | 'hosting' | 'joined';
export type SessionState = ClientState | 'listening';

/**
 * Mode, state, transports and peer ids are present in every status. The other fields are optional,
 * so a reader must expect them to be missing.
 */
export interface SessionStatus {
  mode: SessionMode;
  state: SessionState;
  selfHubId?: string;
  reason?: StatusReason;
  transports: TransportKinds;
  sessionId?: string;
  address?: string;
  connectionBroker?: BrokerRecord;
  pendingJoins?: readonly PendingJoin[];
  connectionBrokerDown?: string;
  peerHubIds: string[];
  routerHubId?: string;
  pipeCharacteristics?: PipeCharacteristics;
  /** `peers` and `relayed` are read asynchronously. */
  peers?: PeerDiagnostic[];
  relayed?: boolean;
}

/** Returns a reason of this kind, with the details of the error. */
export function reasonWithDetail(kind: DetailedKind, error: unknown): StatusReason {
  // Without a reason in the error, the `detail` key is left out rather than set to `undefined`, as
  // in `{ kind: 'dial-failed' }`.
  const { reason } = detailsOf(error);
  return { kind, ...(reason !== undefined && { detail: reason }) };
}
