/*
 * Puts a hub into a session, as host or as joining hub, and reports how that stands. HostedSession
 * keeps the router and listener, OwnLink the hub's client; a host has both, since it takes part in
 * its own session through a client. Mode, state and roster aren't stored but derived from these
 * two whenever they are read. FederatedTopics tells the client which topics come and go, and all
 * failures end up in one shared SessionFailures. Topics and session operations are active between
 * `initialize()` and `destroy()`.
 */
import { Emitter, type Remover } from '#common';
import type { HubPeers, MessagingService } from '#hub';
import type { ByteLane } from './byte-lane.ts';
import type { ConnectionBroker, JoinTarget } from './connection-broker.ts';
import { FederatedTopics } from './federated-topics.ts';
import { MAX_QUEUED_FRAMES } from './frame-outbox.ts';
import { HostedSession } from './hosted-session.ts';
import type { AcceptLaneOptions, PipeCharacteristics } from './lane-multiplexer.ts';
import { OwnLink } from './own-link.ts';
import type { PeerTransport } from './peer-connection.ts';
import type { Roster } from './remote-envelope.ts';
import type { RemoteRouter } from './remote-router.ts';
import {
  type ConnectConfig,
  type ConnectionChange,
  type HostArguments,
  isText,
  type JoinArguments,
  type ListenOptions,
} from './session-arguments.ts';
import { SessionFailures } from './session-failures.ts';
import { registerSessionOperations } from './session-operations.ts';
import {
  reasonWithDetail,
  type SessionMode,
  type SessionState,
  type SessionStatus,
  type StatusReason,
  type TransportKinds,
} from './session-status.ts';
import { sharedToken } from './shared-token-auth-policy.ts';

/**
 * What the manager needs from its hub. It is only read when needed, because the hub may still be under construction.
 */
export interface LinkedHub {
  readonly hubId: string;
  readonly widgets: { getCapabilities(instanceId: string): readonly string[] | undefined };
}

export interface RemotesManagerOptions {
  hub: LinkedHub;
  /** Creates the transport for hosting over WebSocket. Without it, the hub can't do that. */
  listenTransport?: () => PeerTransport;
  /** Without it, the hub can only host and join by address. */
  connectionBroker?: ConnectionBroker;
  /**
   * Replaces the lists that the constructor would otherwise derive from the transport and the
   * broker.
   */
  transports?: TransportKinds;
  debug?: boolean;
}

/** Lets the hub host a session with other hubs, or join one. */
export class RemotesManager implements HubPeers {
  readonly transports: TransportKinds;
  /** Opens lanes for bytes to and from one hub of the session. */
  readonly pipes = {
    // The router answers with a promise, so `??` moves on to the client only if this hub isn't
    // hosting the other one. A null inside that promise is final.
    open: async (hubId: string, label: string): Promise<ByteLane | null> =>
      this.#hosts(hubId)?.openByteLane(hubId, label) ?? this.#link.client?.openByteLane(label) ?? null,
    accept: async (hubId: string, label: string, options?: AcceptLaneOptions): Promise<ByteLane | null> =>
      this.#hosts(hubId)?.acceptByteLane(hubId, label, options) ??
      this.#link.client?.acceptByteLane(label, options) ??
      null,
    // Chosen by router rather than with `??` on the result: the router's answer is a plain value
    // here, and if it is undefined, the client's characteristics must not stand in for those of
    // the other hub.
    characteristics: (hubId: string): PipeCharacteristics | undefined => {
      const router = this.#hosts(hubId);
      return router ? router.pipeCharacteristics(hubId) : this.#link.client?.pipeCharacteristics();
    },
  };
  readonly #messaging: MessagingService;
  readonly #options: RemotesManagerOptions;
  readonly #failures = new SessionFailures();
  readonly #topics: FederatedTopics;
  readonly #link: OwnLink;
  readonly #hosted: HostedSession;
  readonly #events = new Emitter<{
    'connection-change': [change: ConnectionChange];
    'roster-change': [roster: Roster];
  }>((name) => `widget-remote: error in ${name} callback`);
  /**
   * Also marks the manager as initialized.
   */
  #removeOperations: Remover | undefined;
  /**
   * Covers the time in which a join has begun but the link has no client yet, such as while the
   * broker is looking up the session.
   */
  #joining = false;
  /**
   * Starts as the text of an empty roster, so that a first notice without members causes no event.
   */
  #lastRoster = JSON.stringify({ members: [] });

  constructor(messaging: MessagingService, options: RemotesManagerOptions) {
    this.#messaging = messaging;
    this.#options = options;
    const { listenTransport, connectionBroker: broker } = options;
    // A hub with a listen transport and no broker gets `ws` for both lists; a broker that can host
    // and join adds `webrtc` to each. Joining by `ws` needs no option.
    this.transports = options.transports ?? {
      host: [...(listenTransport ? ['ws'] : []), ...(broker?.host ? ['webrtc'] : [])],
      join: ['ws', ...(broker?.join ? ['webrtc'] : [])],
    };
    const getWidgetCapabilities = (channelId: string) => options.hub.widgets.getCapabilities(channelId);
    this.#topics = new FederatedTopics({
      messaging,
      getWidgetCapabilities,
      // These callbacks look up `#link` when they run, not now: it is created after the topics,
      // and in turn reads their list.
      isInjecting: () => this.#link.client?.injecting ?? false,
      onAdded: (topic) => this.#link.client?.notifyTopicAdded(topic),
      onRemoved: (topic) => this.#link.client?.notifyTopicRemoved(topic),
    });
    this.#link = new OwnLink({
      messaging,
      failures: this.#failures,
      getFederatedTopics: () => this.#topics.list(),
      getWidgetCapabilities,
      onChange: (info) => this.#changed(info),
      onRosterChange: () => this.#notifyRoster(),
    });
    this.#hosted = new HostedSession({
      link: this.#link,
      failures: this.#failures,
      listenTransport,
      connectionBroker: broker,
      debugLog: (text) => this.#debugLog(text),
      onChange: (info) => this.#changed(info),
      onRosterChange: () => this.#notifyRoster(),
    });
  }

  /**
   * A second call does nothing, so topics and operations aren't registered twice. After
   * `destroy()` it works again.
   */
  initialize(): void {
    if (this.#removeOperations) return;
    this.#topics.start();
    this.#removeOperations = registerSessionOperations(this.#messaging, this, (channelId) =>
      this.#options.hub.widgets.getCapabilities(channelId),
    );
  }

  destroy(): void {
    this.disconnect();
    this.#removeOperations?.();
    this.#removeOperations = undefined;
    this.#topics.stop();
  }

  get mode(): SessionMode {
    // Has to be asked first, because a host has a client as well and would otherwise count as
    // joined.
    if (this.#hosted.current) return 'hosting';
    return this.#link.client ? 'joined' : 'local';
  }

  get connectionState(): SessionState {
    // The client's state wins for a host too. `listening` therefore means a hosted session in
    // which the host itself has no client.
    return this.#link.client?.state ?? (this.#hosted.current ? 'listening' : 'idle');
  }

  get sessionId(): string | undefined {
    return this.#hosted.current?.sessionId ?? this.#link.client?.sessionId;
  }

  get hubId(): string {
    return this.#options.hub.hubId;
  }

  /** Undefined until the hub knows its id. */
  get selfId(): string | undefined {
    // Reading the id may throw while the hub is under construction. Status and roster can be read
    // even then, just without the id.
    try {
      return this.hubId;
    } catch {
      return undefined;
    }
  }

  get localSubscriptions(): ReadonlySet<string> {
    return this.#topics.localSubscriptions;
  }

  /**
   * Undefined unless this hub hosts a session that has an address.
   */
  get routerInfo(): { address: string; peerHubIds: string[] } | undefined {
    const { address, peerHubIds = [] } = this.#hosted.current?.router ?? {};
    return address ? { address, peerHubIds } : undefined;
  }

  /**
   * A host's roster includes the host, while a joined hub leaves itself out. If `hub-a` hosts and
   * `hub-b` joins, `hub-a` sees both, but `hub-b` sees `hub-a` alone.
   */
  get roster(): Roster {
    if (this.#hosted.current) return { members: this.#hosted.current.router.peerHubIds, routerHubId: this.selfId };
    const { members = [], routerHubId } = this.#link.client?.roster ?? {};
    return { members: members.filter((member) => member !== this.selfId), ...(routerHubId && { routerHubId }) };
  }

  onConnectionChange(callback: (change: ConnectionChange) => void): Remover {
    return this.#events.on('connection-change', callback);
  }

  onRosterChange(callback: (roster: Roster) => void): Remover {
    return this.#events.on('roster-change', callback);
  }

  /**
   * Answers at once from what is known locally. The transports are cloned, so changing a snapshot
   * doesn't change the manager's own lists.
   */
  sessionSnapshot(): SessionStatus {
    const { members, routerHubId } = this.roster;
    const { router, listener, broker, brokerDown } = this.#hosted.current ?? {};
    return withoutGaps({
      mode: this.mode,
      state: this.connectionState,
      selfHubId: this.selfId,
      reason: this.#reason,
      transports: structuredClone(this.transports),
      sessionId: this.sessionId,
      address: router?.address,
      connectionBroker: broker,
      pendingJoins: listener?.pendingJoins?.(),
      connectionBrokerDown: brokerDown,
      peerHubIds: members,
      routerHubId,
      pipeCharacteristics: router?.sessionPipeCharacteristics() ?? this.#link.client?.pipeCharacteristics(),
    });
  }

  async sessionStatus(): Promise<SessionStatus> {
    // The snapshot is taken after both diagnostics have arrived, so its mode and state are those
    // at the end of the wait. `peers` comes from a hosted router and `relayed` from the hub's own
    // client.
    const [peers, own] = await Promise.all([
      this.#hosted.current?.router.peerDiagnostics(),
      this.#link.client?.connectionDiagnostic(),
    ]);
    return withoutGaps({ ...this.sessionSnapshot(), peers, relayed: own?.relayed });
  }

  async connect(config: ConnectConfig | JoinArguments): Promise<void> {
    // The `auth` field tells the two forms apart. Join arguments carry a code instead, from which
    // `joinSession` makes the credential.
    if (!('auth' in config)) {
      await this.joinSession(config);
      return;
    }
    await this.#explained(() => this.#link.connect(this.hubId, config));
  }

  listen(options: ListenOptions): Promise<void> {
    return this.#explained(() => this.#hosted.listen(this.hubId, options));
  }

  hostSession(args: HostArguments): Promise<SessionStatus> {
    return this.#explained(async () => {
      // Cleared before the attempt, because `#explained` doesn't overwrite a reason; one left from
      // an earlier failure would hide the new one.
      this.#failures.reason = undefined;
      await this.#hosted.host(this.hubId, args);
      return this.sessionStatus();
    });
  }

  joinSession(args: JoinArguments): Promise<SessionStatus> {
    return this.#explained(async () => {
      this.#failures.reason = undefined;
      // Thrown before the `try`, so that a refused second call doesn't reset the flag of the join
      // that is still running.
      if (this.#link.client || this.#joining) throw this.#failures.alreadyConnected();
      this.#joining = true;
      try {
        await (args.transport === 'webrtc' ? this.#joinBrokered(args) : this.#joinByAddress(args));
      } finally {
        this.#joining = false;
      }
      return this.sessionStatus();
    });
  }

  disconnect({ mayReclaim = false } = {}): void {
    // Read before the teardown, which removes both. Without a session there is nothing to report,
    // so no event is sent.
    const existed = this.#link.client ?? this.#hosted.current;
    this.#link.tearDown();
    this.#hosted.tearDown({ mayReclaim });
    // Cleared after the teardown, so a reason recorded in its course doesn't remain, and before
    // the event, so that callbacks see a plain idle state.
    this.#failures.reason = undefined;
    if (existed) this.#changed();
  }

  async approveJoin(connectionId: string): Promise<void> {
    // Only an explicit `false` is an error. Without a hosted session, or with a listener that has
    // no approvals, the result is undefined and the call simply resolves.
    if ((await this.#hosted.current?.listener.approveJoin?.(connectionId)) === false) {
      throw new Error(
        'widget-remote: the join request is no longer pending, or this host cannot take another establishing edge yet',
      );
    }
  }

  async denyJoin(connectionId: string): Promise<void> {
    if ((await this.#hosted.current?.listener.denyJoin?.(connectionId)) === false) {
      throw new Error('widget-remote: the join request is no longer pending');
    }
  }

  async prefetchJoin(target: JoinTarget): Promise<void> {
    await this.#options.connectionBroker?.prefetchJoin?.(target);
  }

  get #reason(): StatusReason | undefined {
    // While there is a client, its reason counts even if it is undefined, so an earlier failed
    // attempt doesn't show up in a working session.
    return this.#link.client ? this.#link.reason : this.#failures.reason;
  }

  async #joinByAddress({ url, code }: JoinArguments): Promise<void> {
    if (!isText(url) || !isText(code)) throw this.#failures.invalid('remotes.join requires a url and a code');
    await this.#link.connect(this.hubId, { url, auth: sharedToken(code), outboxLimit: MAX_QUEUED_FRAMES });
  }

  async #joinBrokered({ code, endpoint }: JoinArguments): Promise<void> {
    const broker = this.#options.connectionBroker;
    // Comes before the check of the code, so a hub without a broker reports `not-composed`
    // whatever arguments it gets.
    if (!broker?.join) {
      throw this.#failures.notComposed('widget-remote: this hub is not composed to join webrtc sessions');
    }
    if (!isText(code)) throw this.#failures.invalid('remotes.join requires a code');
    // The `catch` covers just the broker's lookup. A failure to connect afterwards isn't labelled
    // `resolver-failed`.
    const dial = await broker.join({ code, endpoint }, { hubId: this.hubId }).catch((error: unknown) => {
      throw this.#failures.withDetail('resolver-failed', error);
    });
    await this.#link.connect(this.hubId, { dial, auth: sharedToken(code), outboxLimit: MAX_QUEUED_FRAMES });
  }

  #notifyRoster(): void {
    const roster = this.roster;
    // Compared as text because the getter builds a new object on each read. A different order of
    // the same members counts as a change, whereas a roster that the router merely repeats does
    // not.
    const text = JSON.stringify(roster);
    if (text === this.#lastRoster) return;
    this.#lastRoster = text;
    this.#events.emit('roster-change', roster);
  }

  /**
   * Called by the link, the hosted session and `disconnect()`. The event carries values read at
   * this moment, not those at the time of the cause.
   */
  #changed(info?: string): void {
    const { mode, connectionState: state, sessionId } = this;
    this.#debugLog(`${mode}, ${state}`, info ?? '');
    this.#events.emit('connection-change', withoutGaps({ mode, state, sessionId, info, reason: this.#reason }));
  }

  #debugLog(text: string, ...values: unknown[]): void {
    if (this.#options.debug) console.debug(`🛰️ REMOTES: ${text}`, ...values);
  }

  /** Runs an operation. If it fails, the status shows the reason. */
  async #explained<Result>(operation: () => Promise<Result>): Promise<Result> {
    try {
      return await operation();
    } catch (error) {
      // Keeps a more precise reason if there is one: after a missing code the status shows
      // `invalid-request`, not `internal-error`. The caller gets the original error in either
      // case.
      if (!this.#link.reason) this.#failures.reason ??= reasonWithDetail('internal-error', error);
      throw error;
    }
  }

  /**
   * Gives the router only if the hub is identified there now. For a joined hub, or a member whose
   * link is broken, the result is undefined.
   */
  #hosts(hubId: string): RemoteRouter | undefined {
    const router = this.#hosted.current?.router;
    return router?.peerHubIds.includes(hubId) ? router : undefined;
  }
}

/** Removes undefined fields, as encoding for a channel does. */
function withoutGaps<Fields extends object>(fields: Fields): Fields {
  // Null, false, zero and empty lists stay; `{ mode: 'local', address: undefined }` becomes `{
  // mode: 'local' }`. Nested objects aren't searched.
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as Fields;
}
