import type { Dial, LinkOptions, ListenAddress, PeerListener, PeerTransport } from './peer-connection.ts';
import type { ClientSettings } from './remote-client.ts';
import type { Credential } from './remote-envelope.ts';
import type { AuthPolicy } from './remote-router.ts';
import type { BrokerRecord, SessionMode, SessionState, StatusReason } from './session-status.ts';

/** Either `url` or `dial` must be given, not both. */
export interface ConnectConfig extends LinkOptions, Pick<ClientSettings, 'outboxLimit' | 'reconnect'> {
  url?: string;
  dial?: Dial;
  transport?: PeerTransport;
  auth: Credential;
}

export interface ListenOptions extends LinkOptions, ListenAddress {
  sessionId?: string;
  routerId?: string;
  authPolicy: AuthPolicy;
  identifyTimeoutMs?: number;
  transport?: PeerTransport;
  listen?: () => Promise<PeerListener>;
  connectionBroker?: BrokerRecord;
  /** The host's own credential, if it takes part in the session too. */
  selfJoin?: Credential;
}

export interface HostArguments {
  code?: unknown;
  port?: number;
  transport?: string;
}

export interface JoinArguments {
  url?: unknown;
  code?: unknown;
  endpoint?: string;
  transport?: string;
}

export interface ConnectionChange {
  mode: SessionMode;
  state: SessionState;
  sessionId?: string;
  info?: string;
  reason?: StatusReason;
}

/** Whether a value is a text that isn't empty. */
export function isText(value: unknown): value is string {
  return typeof value === 'string' && value !== '';
}
