import { generateUniversalUniqueId, PROTOCOL_VERSION } from '#hub';

/** One JSON frame between two hubs: a control frame of the link, or a copy of a message that a hub published. */
export interface RemoteEnvelope {
  v: number;
  id: string;
  ts: number;
  type: string;
  topic: string;
  data?: unknown;
  /** The sending hub, or the router in its own frames. */
  from?: string;
  cid?: string;
  channel?: string;
}

export const RemotesControlType = {
  Identify: 'qvn.v1.remotes.identify',
  Identified: 'qvn.v1.remotes.identified',
  Subscribe: 'qvn.v1.remotes.subscribe',
  Unsubscribe: 'qvn.v1.remotes.unsubscribe',
  Roster: 'qvn.v1.remotes.roster',
  Error: 'qvn.v1.remotes.error',
  LaneOpen: 'qvn.v1.remotes.lane-open',
  LaneOpened: 'qvn.v1.remotes.lane-opened',
  LaneClose: 'qvn.v1.remotes.lane-close',
} as const;

export const RemotesErrorCode = {
  AuthInvalidToken: 'auth.invalid-token',
  AuthExpired: 'auth.expired',
  AuthUnauthorized: 'auth.unauthorized',
  ProtocolInvalidEnvelope: 'protocol.invalid-envelope',
  RoutingFromMismatch: 'routing.from-mismatch',
  RoutingSuperseded: 'routing.superseded',
  RoutingSessionClosed: 'routing.session-closed',
} as const;

export const ROUTER_CONTROL_TOPIC = 'system/router/control';
export const LANE_CONTROL_TOPIC = 'system/lane/control';

/** What a hub has to send to join a session. */
export interface Credential {
  kind: string;
  token?: unknown;
}

export interface IdentifyRecord {
  hubId: string;
  auth: Credential;
  capabilities?: unknown;
}

export interface Roster {
  members: string[];
  routerHubId?: string;
}

export function createRemoteEnvelope(
  topic: string,
  type: string,
  data: Record<string, unknown>,
  { from, cid }: { from?: string; cid?: string } = {},
): RemoteEnvelope {
  const id = generateUniversalUniqueId();
  return { v: PROTOCOL_VERSION, id, ts: Date.now(), type, topic, data, ...(from && { from }), ...(cid && { cid }) };
}

export function isControlFrame({ topic }: RemoteEnvelope): boolean {
  return typeof topic === 'string' && topic.startsWith('system/');
}

export function isRemoteAppFrame(frame: RemoteEnvelope): frame is RemoteEnvelope & { from: string } {
  const { v, id, ts, type, topic, from } = frame;
  const texts = [id, type, topic, from].every((field) => typeof field === 'string');
  return v === PROTOCOL_VERSION && texts && typeof ts === 'number' && !isControlFrame(frame);
}

/** Whether messages of a topic may leave the hub. */
export function isFederatedTopic(topic: string | undefined): topic is string {
  return Boolean(topic) && !topic?.startsWith('local/') && !topic?.startsWith('system/');
}

const SESSION = 'session/';

export function isSessionTopic(topic: string): boolean {
  return topic.startsWith(SESSION);
}

/** Adds the session's id to a topic for the link, so that topics of different sessions aren't confused. */
export function toSessionWireTopic(topic: string, sessionId: string | undefined): string {
  return sessionId && isSessionTopic(topic) ? `${SESSION}${sessionId}/${topic.slice(SESSION.length)}` : topic;
}

/** Returns the topic inside the hub; undefined if it belongs to another session. */
export function fromSessionWireTopic(topic: string, sessionId: string | undefined): string | undefined {
  if (!sessionId || !isSessionTopic(topic)) return topic;
  const own = `${SESSION}${sessionId}/`;
  return topic.startsWith(own) ? `${SESSION}${topic.slice(own.length)}` : undefined;
}
