/*
 * Runs the central point of a session, to which every hub has a link. A link is registered with a
 * timer, its identify frame is judged, and once approved it gets a member place; from then on its
 * application frames are routed. The map of peers decides which links count: frames and close
 * events of a link no longer in it are ignored. Subscriptions and the outbox belong to the
 * SessionMember, not to the link, so the same member object can wait among the absent ones and be
 * handed to a later link. Stopping is final.
 */
import { randomBytes } from 'node:crypto';
import type { Remover } from '#common';
import type { ByteLane } from './byte-lane.ts';
import { ConnectionDiagnostics } from './connection-diagnostics.ts';
import type { AcceptLaneOptions, PipeCharacteristics } from './lane-multiplexer.ts';
import type { PeerConnection, PeerListener } from './peer-connection.ts';
import { startTimer } from './quiet-timer.ts';
import {
  type Credential,
  createRemoteEnvelope,
  type IdentifyRecord,
  isControlFrame,
  isRemoteAppFrame,
  type RemoteEnvelope,
  RemotesControlType,
  RemotesErrorCode,
} from './remote-envelope.ts';
import { SessionMember } from './session-member.ts';

/**
 * Used if the settings give no other limit. The time includes the auth policy's decision, because
 * approval is what stops the timer, not the arrival of the identify frame.
 */
const IDENTIFY_TIMEOUT_MS = 5000;
/**
 * How long a member's place is kept after its link broke: slightly longer than a hub's first six attempts to reconnect.
 */
const ABSENCE_MS = 60_000;

/**
 * The code and message of a refusal are sent to the hub unchanged.
 */
export type AuthVerdict = { ok: true; context: Record<string, unknown> } | { ok: false; code: string; message: string };

export interface AuthPolicy {
  /**
   * May answer at once or later. Throwing or rejecting counts as a refusal with
   * `auth.unauthorized`. It isn't asked about the host's own credential, nor about a foreign link
   * that claims the host's id.
   */
  validate(identify: IdentifyRecord): AuthVerdict | Promise<AuthVerdict>;
}

export interface RouterSettings {
  hubId: string;
  /**
   * Defaults to the host's id plus `:router`: for `hub-a` it is `hub-a:router`, and control frames
   * then go out on `system/hub-a:router/control`.
   */
  routerId?: string;
  sessionId: string;
  authPolicy: AuthPolicy;
  identifyTimeoutMs?: number;
  /**
   * Also called at the end of `stop()`, when the list of peers is already empty.
   */
  onPeersChange?(): void;
  debugLog?(text: string, ...values: unknown[]): void;
}

interface Peer {
  connection: PeerConnection;
  connectionId: string;
  selfJoin: boolean;
  /**
   * Set by the first identify frame and not reset, so that a repeated frame can't start a second
   * check while the policy is still deciding.
   */
  identifying: boolean;
  /** Undefined until the hub has identified itself. */
  member?: SessionMember;
  /**
   * Cancels the identify timer. It runs on approval, on close and when the router stops.
   */
  stopWaiting: Remover;
}

export interface PeerDiagnostic {
  hubId: string;
  /**
   * Left out, rather than set to false, while the diagnostics can't tell.
   */
  relayed?: boolean;
}

/** The centre of a session: accepts hubs, and sends each what the others publish on its topics. */
export class RemoteRouter {
  /** A secret that only the host's own client knows, and by which its link is recognised. */
  readonly ownCredential: Credential = { kind: 'shared-token', token: randomBytes(32).toString('base64url') };
  readonly #settings: RouterSettings;
  readonly #routerId: string;
  /** In the order in which they were accepted. */
  readonly #peers = new Map<PeerConnection, Peer>();
  /** Members whose link broke, until they return or time out. */
  readonly #absent = new Map<string, { member: SessionMember; stopWaiting: Remover }>();
  readonly #diagnostics = new ConnectionDiagnostics();
  #listener: PeerListener | undefined;
  #stopAccepting: Remover | undefined;
  /**
   * Counts up and never down, so a connection id isn't reused after a link has gone: the first is
   * `conn-1`, the next `conn-2`.
   */
  #accepted = 0;
  #stopped = false;

  constructor(settings: RouterSettings) {
    this.#settings = settings;
    this.#routerId = settings.routerId ?? `${settings.hubId}:router`;
  }

  get address(): string | undefined {
    return this.#listener?.address;
  }

  /**
   * Leaves out links that haven't identified themselves yet and members that are absent. The order
   * is that of acceptance, not of identification.
   */
  get peerHubIds(): string[] {
    return this.#identified().map(({ member }) => member.hubId);
  }

  attach(listener: PeerListener): void {
    this.#listener = listener;
    this.#stopAccepting = listener.onAccept((connection) => this.acceptConnection(connection));
  }

  /** Accepts a link. `selfJoin` marks the host's own one, inside this process. */
  acceptConnection(connection: PeerConnection, { selfJoin = false } = {}): void {
    // A link can still arrive after the end, for example from a caller that was already
    // connecting. Nothing would clean it up later, so it is closed at once.
    if (this.#stopped) {
      connection.close();
      return;
    }
    this.#accepted += 1;
    const peer: Peer = {
      connection,
      connectionId: `conn-${this.#accepted}`,
      selfJoin,
      identifying: false,
      stopWaiting: startTimer(this.#settings.identifyTimeoutMs ?? IDENTIFY_TIMEOUT_MS, () => {
        this.#settings.debugLog?.('identify timeout; dropping connection');
        connection.close();
      }),
    };
    // Must come before the handlers are set, because `#receive` and `#closed` ignore a link that
    // isn't in the map.
    this.#peers.set(connection, peer);
    connection.onFrame((frame) => this.#receive(peer, frame));
    connection.onClose(() => this.#closed(peer));
  }

  /** Ends the session. With `reclaimHint`, the hubs try to reconnect for a while. */
  stop({ reclaimHint = false } = {}): void {
    if (this.#stopped) return;
    this.#stopped = true;
    this.#stopAccepting?.();
    // The notices go out first, while the links are still open. Links without a member and the
    // host's own one get none, but are closed below like the others.
    for (const { connection, member, selfJoin, stopWaiting } of this.#peers.values()) {
      stopWaiting();
      if (!member || selfJoin) continue;
      const details = reclaimHint ? { mayReclaim: true } : undefined;
      this.#refuse(connection, RemotesErrorCode.RoutingSessionClosed, 'the host ended the session', { details });
    }
    // There may be no listener, or its `close` may return nothing. A failure is only logged, so it
    // can't keep the links below from being closed.
    const closing = this.#listener?.close();
    closing?.catch((error: unknown) => console.error('widget-remote: listener close failed', error));
    const connections = [...this.#peers.keys()];
    // Emptying the map before closing the links turns their close events into no-ops in `#closed`.
    // Otherwise each could send a roster to the remaining hubs, or put its member among the absent
    // with a new timer.
    this.#peers.clear();
    for (const connection of connections) connection.close();
    for (const { stopWaiting } of this.#absent.values()) stopWaiting();
    this.#absent.clear();
    this.#settings.onPeersChange?.();
  }

  peerDiagnostics(): Promise<PeerDiagnostic[]> {
    return Promise.all(
      this.#identified().map(async ({ connection, member: { hubId } }) => {
        const relayed = (await this.#diagnostics.read(connection))?.relayed;
        return relayed === undefined ? { hubId } : { hubId, relayed };
      }),
    );
  }

  /**
   * Gives null if the hub isn't identified, its link isn't open, or the connection can't carry
   * lanes.
   */
  async openByteLane(hubId: string, label: string): Promise<ByteLane | null> {
    return this.#laneLink(hubId)?.openByteLane?.(label) ?? null;
  }

  async acceptByteLane(hubId: string, label: string, options?: AcceptLaneOptions): Promise<ByteLane | null> {
    return this.#laneLink(hubId)?.acceptByteLane?.(label, options) ?? null;
  }

  pipeCharacteristics(hubId: string): PipeCharacteristics | undefined {
    return this.#laneLink(hubId)?.pipeCharacteristics;
  }

  /**
   * The first open link in order of acceptance that states its characteristics speaks for the
   * whole session.
   */
  sessionPipeCharacteristics(): PipeCharacteristics | undefined {
    const open = this.#identified().filter(({ connection }) => connection.state === 'open');
    return open.find(({ connection }) => connection.pipeCharacteristics)?.connection.pipeCharacteristics;
  }

  #receive(peer: Peer, frame: RemoteEnvelope): void {
    // A superseded or closed link may still deliver frames; they must not act for a member that
    // now belongs to another link.
    if (this.#peers.get(peer.connection) !== peer) return;
    if (isControlFrame(frame)) this.#control(peer, frame);
    else if (peer.member) this.#route(peer.connection, peer.member, frame);
  }

  #control(peer: Peer, { type, data }: RemoteEnvelope): void {
    // The data comes from another hub, so it may be null or have no topic. The value stays
    // `unknown` and is passed to the member as it came.
    const topic = (data as { topic?: unknown } | null | undefined)?.topic;
    if (type === RemotesControlType.Subscribe) peer.member?.subscribe(topic);
    if (type === RemotesControlType.Unsubscribe) peer.member?.unsubscribe(topic);
    if (type === RemotesControlType.Identify && !peer.member && !peer.identifying) {
      peer.identifying = true;
      this.#identify(peer, data).catch((error) => console.error('widget-remote: error identifying a hub', error));
    }
  }

  async #identify(peer: Peer, data: unknown): Promise<void> {
    const { connection } = peer;
    if (!isIdentifyRecord(data)) {
      this.#refuse(connection, RemotesErrorCode.ProtocolInvalidEnvelope, 'malformed identify payload');
      return connection.close();
    }
    const verdict = await this.#judge(peer, data);
    // During the wait the router may have stopped, or the link may have timed out or broken. A
    // place given now would belong to a link whose close event has already passed, so nothing
    // would free it again.
    if (this.#stopped || connection.state !== 'open') return;
    if (!verdict.ok) {
      this.#refuse(connection, verdict.code, verdict.message);
      return connection.close();
    }
    peer.stopWaiting();
    peer.member = this.#takePlace(data.hubId);
    this.#send(connection, RemotesControlType.Identified, {
      routerId: this.#routerId,
      connectionId: peer.connectionId,
      sessionId: this.#settings.sessionId,
    });
    this.#peersChanged();
    // Opened last, so that the hub gets the Identified reply and the roster before anything its
    // outbox sends over this link.
    peer.member.outbox.open(connection);
  }

  /** Decides whether a hub may join. Only the host itself may use the host's id, whatever code another hub has. */
  async #judge({ selfJoin }: Peer, identify: IdentifyRecord): Promise<AuthVerdict> {
    const claimsHost = identify.hubId === this.#settings.hubId;
    const { kind, token } = this.ownCredential;
    // The host's own client is admitted without asking the policy, so a session's policy can't
    // lock out its own host.
    if (claimsHost && identify.auth.kind === kind && identify.auth.token === token) return { ok: true, context: {} };
    if (claimsHost && !selfJoin) {
      const message = `hub id "${identify.hubId}" belongs to the host`;
      return { ok: false, code: RemotesErrorCode.AuthUnauthorized, message };
    }
    try {
      return await this.#settings.authPolicy.validate(identify);
    } catch (error) {
      // A policy that fails must not let anyone in. The details stay in the console; the hub gets
      // a general message.
      console.error('widget-remote: auth policy error', error);
      return { ok: false, code: RemotesErrorCode.AuthUnauthorized, message: 'auth policy error' };
    }
  }

  /**
   * Returns a hub's place in the session. A hub that reconnects gets its old one, even if its last link isn't known to
   * be broken yet.
   */
  #takePlace(hubId: string): SessionMember {
    const older = this.#identified().find(({ member }) => member.hubId === hubId);
    if (older) {
      const message = `a newer connection claimed hub id "${hubId}"`;
      this.#refuse(older.connection, RemotesErrorCode.RoutingSuperseded, message);
      // Removed before it is closed, so that `#closed` ignores the event. Otherwise it would close
      // the outbox of the very member that the new link is about to take over.
      this.#peers.delete(older.connection);
      older.connection.close();
      return older.member;
    }
    const absent = this.#absent.get(hubId);
    // The timer deletes by hub id. If it kept running, it could end a later absence of the same
    // hub too early.
    absent?.stopWaiting();
    this.#absent.delete(hubId);
    return absent?.member ?? new SessionMember(hubId);
  }

  /**
   * Checks the form, then the sender, then whether the member regards the frame as new. The first
   * two failures are answered with the frame's `cid` and leave the link open; a frame that isn't
   * new is dropped silently.
   */
  #route(sender: PeerConnection, member: SessionMember, frame: RemoteEnvelope): void {
    const { cid, from } = frame;
    if (!isRemoteAppFrame(frame)) {
      this.#refuse(sender, RemotesErrorCode.ProtocolInvalidEnvelope, 'malformed application frame', { cid });
    } else if (from !== member.hubId) {
      const message = `frame.from "${from}" does not match the authenticated hub id`;
      this.#refuse(sender, RemotesErrorCode.RoutingFromMismatch, message, { cid });
    } else if (member.isNew(frame)) {
      // Absent members are included, so that frames published while they are away are handed to
      // their outboxes too.
      const members = [...this.#identified(), ...this.#absent.values()].map((place) => place.member);
      for (const other of members) if (other.wants(frame)) other.outbox.send(frame);
    }
  }

  #closed({ connection, member, stopWaiting }: Peer): void {
    if (!this.#peers.delete(connection)) return;
    stopWaiting();
    member?.outbox.close();
    // Only a dropped link keeps the member's place, for `ABSENCE_MS`. After any other close the
    // hub starts anew with a fresh member.
    if (member && connection.dropped) {
      const giveUp = startTimer(ABSENCE_MS, () => this.#absent.delete(member.hubId));
      this.#absent.set(member.hubId, { member, stopWaiting: giveUp });
    }
    this.#peersChanged();
  }

  /**
   * A hub that has just joined gets the roster as well, since its member is set before this runs.
   */
  #peersChanged(): void {
    const roster = { members: this.peerHubIds, routerHubId: this.#settings.hubId };
    for (const { connection } of this.#identified()) this.#send(connection, RemotesControlType.Roster, roster);
    this.#settings.onPeersChange?.();
  }

  #identified(): (Peer & { member: SessionMember })[] {
    return [...this.#peers.values()].filter((peer): peer is Peer & { member: SessionMember } => Boolean(peer.member));
  }

  #laneLink(hubId: string): PeerConnection | undefined {
    const link = this.#identified().find(({ member }) => member.hubId === hubId)?.connection;
    return link?.state === 'open' ? link : undefined;
  }

  /**
   * Only sends the error. Closing the link, where that is wanted, is up to the caller.
   */
  #refuse(
    connection: PeerConnection,
    code: string,
    message: string,
    { cid, details }: { cid?: string; details?: Record<string, unknown> } = {},
  ): void {
    this.#send(connection, RemotesControlType.Error, { code, message, ...(details && { details }) }, cid);
  }

  /**
   * Writes straight to the connection, past the member's outbox, so it also reaches hubs that have
   * no member yet.
   */
  #send(connection: PeerConnection, type: string, data: Record<string, unknown>, cid?: string): void {
    connection.send(
      createRemoteEnvelope(`system/${this.#routerId}/control`, type, data, { from: this.#routerId, cid }),
    );
  }
}

/**
 * Checks just what the router itself relies on. The kind and token of the credential are left for
 * the policy to examine.
 */
function isIdentifyRecord(data: unknown): data is IdentifyRecord {
  const { hubId, auth } = (data ?? {}) as Record<string, unknown>;
  return typeof hubId === 'string' && hubId !== '' && typeof auth === 'object' && auth !== null;
}
