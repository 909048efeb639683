import { Emitter, type Remover } from '#common';
import { generateRandomId, type HubPeers, type MessagingService } from '#hub';
import type { ByteLane } from './byte-lane.ts';
import type { BrokeredHosting, ConnectionBroker, JoinTarget } from './connection-broker.ts';
import { FederatedTopics } from './federated-topics.ts';
import { KEPT_FRAMES } from './frame-outbox.ts';
import { createOneShotDial, InProcessPipe } from './in-process-pipe.ts';
import type { AcceptLaneOptions, PipeCharacteristics } from './lane-multiplexer.ts';
import { detailsOf, IdentifyFailedError, textOf } from './link-errors.ts';
import type { Dial, LinkOptions, ListenAddress, PeerListener, PeerTransport } from './peer-connection.ts';
import { type ClientSettings, RemoteClient } from './remote-client.ts';
import type { Credential, Roster } from './remote-envelope.ts';
import { type AuthPolicy, RemoteRouter } from './remote-router.ts';
import { registerSessionOperations } from './session-operations.ts';
import {
  type BrokerRecord,
  reasonWithDetail,
  type SessionMode,
  type SessionState,
  type SessionStatus,
  type StatusReason,
  type TransportKinds,
} from './session-status.ts';
import { SharedTokenAuthPolicy } from './shared-token-auth-policy.ts';
import { createWsUrlDial } from './ws-peer-transport.ts';

/** What the manager asks of its hub; read when it is needed, since the hub is still being composed around it. */
export interface LinkedHub {
  readonly hubId: string;
  readonly widgets: { getCapabilities(instanceId: string): readonly string[] | undefined };
}

export interface RemotesManagerOptions {
  hub: LinkedHub;
  /** Without it this hub can't host over WebSocket. */
  listenTransport?: () => PeerTransport;
  /** Without it this hub hosts and joins by address only. */
  connectionBroker?: ConnectionBroker;
  transports?: TransportKinds;
  debug?: boolean;
}

/** Exactly one of `url` and `dial`. */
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
  /** With it the host takes part too, over a link inside the process. */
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

interface Hosting {
  router: RemoteRouter;
  listener: PeerListener;
  sessionId: string;
  broker?: BrokerRecord;
  brokerDown?: string;
  removers: Remover[];
}

/** Lets the hub host a session with other hubs, or join one. */
export class RemotesManager implements HubPeers {
  readonly transports: TransportKinds;
  /** Bytes to and from one hub of the session. */
  readonly pipes = {
    open: async (hubId: string, label: string): Promise<ByteLane | null> =>
      this.#hosts(hubId)?.openByteLane(hubId, label) ?? this.#client?.openByteLane(label) ?? null,
    accept: async (hubId: string, label: string, options?: AcceptLaneOptions): Promise<ByteLane | null> =>
      this.#hosts(hubId)?.acceptByteLane(hubId, label, options) ?? this.#client?.acceptByteLane(label, options) ?? null,
    characteristics: (hubId: string): PipeCharacteristics | undefined => {
      const router = this.#hosts(hubId);
      return router ? router.pipeCharacteristics(hubId) : this.#client?.pipeCharacteristics();
    },
  };
  readonly #messaging: MessagingService;
  readonly #options: RemotesManagerOptions;
  readonly #topics: FederatedTopics;
  readonly #events = new Emitter<{
    'connection-change': [change: ConnectionChange];
    'roster-change': [roster: Roster];
  }>((name) => `widget-remote: error in ${name} callback`);
  #removeOperations: Remover | undefined;
  #stopForwarding: Remover | undefined;
  #hosting: Hosting | undefined;
  /** Raised whenever a hosting ends, so that one that is still starting notices. */
  #epoch = 0;
  #brokered: KeptBrokered | undefined;
  #client: RemoteClient | undefined;
  #clientReason: StatusReason | undefined;
  #failure: StatusReason | undefined;
  #startingHost: symbol | undefined;
  #joining = false;
  #lastRoster = JSON.stringify({ members: [] });

  constructor(messaging: MessagingService, options: RemotesManagerOptions) {
    this.#messaging = messaging;
    this.#options = options;
    const { listenTransport, connectionBroker: broker } = options;
    this.transports = options.transports ?? {
      host: [...(listenTransport ? ['ws'] : []), ...(broker?.host ? ['webrtc'] : [])],
      join: ['ws', ...(broker?.join ? ['webrtc'] : [])],
    };
    this.#topics = new FederatedTopics({
      messaging,
      getWidgetCapabilities: (channelId) => options.hub.widgets.getCapabilities(channelId),
      isInjecting: () => this.#client?.injecting ?? false,
      onAdded: (topic) => this.#client?.notifyTopicAdded(topic),
      onRemoved: (topic) => this.#client?.notifyTopicRemoved(topic),
    });
  }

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
    if (this.#hosting) return 'hosting';
    return this.#client ? 'joined' : 'local';
  }

  get connectionState(): SessionState {
    return this.#client?.state ?? (this.#hosting ? 'listening' : 'idle');
  }

  get sessionId(): string | undefined {
    return this.#hosting?.sessionId ?? this.#client?.sessionId;
  }

  get hubId(): string {
    return this.#options.hub.hubId;
  }

  /** Nothing before the hub knows its id. */
  get selfId(): string | undefined {
    try {
      return this.hubId;
    } catch {
      return undefined;
    }
  }

  get localSubscriptions(): ReadonlySet<string> {
    return this.#topics.localSubscriptions;
  }

  get routerInfo(): { address: string; peerHubIds: string[] } | undefined {
    const { address, peerHubIds = [] } = this.#hosting?.router ?? {};
    return address ? { address, peerHubIds } : undefined;
  }

  get roster(): Roster {
    if (this.#hosting) return { members: this.#hosting.router.peerHubIds, routerHubId: this.selfId };
    const { members = [], routerHubId } = this.#client?.roster ?? {};
    return { members: members.filter((member) => member !== this.selfId), ...(routerHubId && { routerHubId }) };
  }

  onConnectionChange(callback: (change: ConnectionChange) => void): Remover {
    return this.#events.on('connection-change', callback);
  }

  onRosterChange(callback: (roster: Roster) => void): Remover {
    return this.#events.on('roster-change', callback);
  }

  sessionSnapshot(): SessionStatus {
    const { members, routerHubId } = this.roster;
    const { router, listener, broker, brokerDown } = this.#hosting ?? {};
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
      pipeCharacteristics: router?.sessionPipeCharacteristics() ?? this.#client?.pipeCharacteristics(),
    });
  }

  async sessionStatus(): Promise<SessionStatus> {
    const [peers, own] = await Promise.all([
      this.#hosting?.router.peerDiagnostics(),
      this.#client?.connectionDiagnostic(),
    ]);
    return withoutGaps({ ...this.sessionSnapshot(), peers, relayed: own?.relayed });
  }

  async connect(config: ConnectConfig | JoinArguments): Promise<void> {
    if (!('auth' in config)) {
      await this.joinSession(config);
      return;
    }
    await this.#explained(() => this.#connect(config));
  }

  listen(options: ListenOptions): Promise<void> {
    return this.#explained(() => this.#listen(options));
  }

  hostSession(args: HostArguments): Promise<SessionStatus> {
    return this.#explained(async () => {
      this.#failure = undefined;
      if (this.#hosting || this.#startingHost) throw this.#alreadyHosting();
      const start = Symbol('host');
      this.#startingHost = start;
      try {
        await (args.transport === 'webrtc' ? this.#hostBrokered(args) : this.#hostByAddress(args));
      } finally {
        if (this.#startingHost === start) this.#startingHost = undefined;
      }
      return this.sessionStatus();
    });
  }

  joinSession(args: JoinArguments): Promise<SessionStatus> {
    return this.#explained(async () => {
      this.#failure = undefined;
      if (this.#client || this.#joining) throw this.#alreadyConnected();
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
    const existed = this.#client ?? this.#hosting;
    const reclaimHint = mayReclaim && this.#brokered?.mayReclaim() === true;
    this.#tearDownClient();
    this.#tearDownRouter(reclaimHint);
    this.#startingHost = undefined;
    this.#failure = undefined;
    if (existed) this.#changed();
  }

  async approveJoin(connectionId: string): Promise<void> {
    if ((await this.#hosting?.listener.approveJoin?.(connectionId)) === false) {
      throw new Error(
        'widget-remote: the join request is no longer pending, or this host cannot take another establishing edge yet',
      );
    }
  }

  async denyJoin(connectionId: string): Promise<void> {
    if ((await this.#hosting?.listener.denyJoin?.(connectionId)) === false) {
      throw new Error('widget-remote: the join request is no longer pending');
    }
  }

  async prefetchJoin(target: JoinTarget): Promise<void> {
    await this.#options.connectionBroker?.prefetchJoin?.(target);
  }

  get #reason(): StatusReason | undefined {
    return this.#client ? this.#clientReason : this.#failure;
  }

  async #connect(config: ConnectConfig): Promise<void> {
    if (this.#client) throw this.#alreadyConnected();
    const client = new RemoteClient({
      hubId: this.hubId,
      messaging: this.#messaging,
      dial: this.#dialOf(config),
      endpoint: config.url,
      auth: config.auth,
      outboxLimit: config.outboxLimit,
      reconnect: config.reconnect,
      getFederatedTopics: () => this.#topics.list(),
      getWidgetCapabilities: (channelId) => this.#options.hub.widgets.getCapabilities(channelId),
      onRosterChange: () => {
        if (this.#client === client) this.#notifyRoster();
      },
      onStateChange: (state, info, reason) => {
        if (this.#client !== client) return;
        if (reason) this.#clientReason = reason;
        else if (state === 'connected') this.#clientReason = this.#failure = undefined;
        else if (this.#clientReason?.kind === 'awaiting-approval') this.#clientReason = undefined;
        this.#changed(info);
      },
    });
    this.#client = client;
    this.#clientReason = undefined;
    this.#stopForwarding ??= this.#messaging.onPublish((frame) => this.#client?.forwardPublish(frame));
    try {
      await client.start();
    } catch (error) {
      if (this.#client === client) this.#startFailed(client, error);
      throw error;
    }
  }

  #startFailed(client: RemoteClient, error: unknown): void {
    if (client.state === 'rejected') {
      client.stop();
      return;
    }
    if (detailsOf(error).terminal) {
      client.parkDetached(error);
      return;
    }
    this.#tearDownClient();
    this.#failure =
      error instanceof IdentifyFailedError ? { kind: 'identify-failed' } : reasonWithDetail('dial-failed', error);
    this.#changed(textOf(error));
  }

  #dialOf({ url, dial, transport, maxPayloadBytes }: ConnectConfig): Dial {
    if (Boolean(url) === Boolean(dial)) {
      throw this.#invalid('widget-remote: connect config must carry exactly one of url or dial');
    }
    if (dial) return dial;
    try {
      return createWsUrlDial(url as string, { transport, maxPayloadBytes });
    } catch (error) {
      throw this.#invalid(textOf(error));
    }
  }

  async #listen(options: ListenOptions): Promise<void> {
    if (this.#hosting) throw this.#alreadyHosting();
    this.#failure = undefined;
    const epoch = this.#epoch;
    const { sessionId = generateRandomId('s'), routerId, authPolicy, identifyTimeoutMs, selfJoin } = options;
    const router = new RemoteRouter({
      hubId: this.hubId,
      routerId,
      sessionId,
      authPolicy,
      identifyTimeoutMs,
      debugLog: (text) => this.#debugLog(text),
      onPeersChange: () => {
        if (this.#hosting?.router !== router) return;
        this.#changed();
        this.#notifyRoster();
      },
    });
    const listener = await this.#bringUpListener(options);
    if (epoch !== this.#epoch || this.#hosting) {
      await attempt('widget-remote: listener close failed', () => listener.close());
      throw epoch === this.#epoch ? this.#alreadyHosting() : this.#tornDown();
    }
    const hosting: Hosting = { router, listener, sessionId, broker: options.connectionBroker, removers: [] };
    this.#hosting = hosting;
    try {
      router.attach(listener);
      this.#follow(hosting);
    } catch (error) {
      this.#tearDownRouter();
      throw this.#failed(reasonWithDetail('listen-failed', error), error);
    }
    this.#changed(listener.address);
    if (selfJoin) {
      const [own, routers] = InProcessPipe.createPair();
      router.acceptConnection(routers, { selfJoin: true });
      await this.#joinOwn(router, { dial: createOneShotDial(own), auth: selfJoin });
    }
    this.#failure = undefined;
  }

  async #bringUpListener(options: ListenOptions): Promise<PeerListener> {
    const { listen, port = 0, host, maxPayloadBytes } = options;
    const transport = options.transport ?? this.#options.listenTransport?.();
    if (!listen && !transport) {
      throw this.#failed(
        { kind: 'not-composed' },
        'widget-remote: listening is not supported on this runtime (no listen transport configured); ws hosting needs a server socket, and brokered hosting needs a composed connectionBroker.host resolver',
      );
    }
    try {
      return await (listen?.() ?? (transport as PeerTransport).listen({ port, host }, { maxPayloadBytes }));
    } catch (error) {
      throw this.#failed(reasonWithDetail('listen-failed', error), error);
    }
  }

  #follow(hosting: Hosting): void {
    const { listener, removers } = hosting;
    const followers = [
      listener.onPendingJoinsChange?.(() => this.#changed()),
      listener.onConnectionBrokerDown?.(({ reason }) => {
        hosting.brokerDown = reason;
        this.#changed(reason);
      }),
    ];
    removers.push(...followers.filter((remove) => remove !== undefined));
  }

  /** The host takes part in its own session like every other hub. Without that there is no session. */
  async #joinOwn(router: RemoteRouter, config: ConnectConfig): Promise<void> {
    const epoch = this.#epoch;
    const before = this.#client;
    try {
      await this.connect(config);
    } catch (error) {
      if (epoch !== this.#epoch) throw this.#tornDown();
      if (this.#client !== before) {
        const reason = this.#clientReason;
        this.#tearDownClient();
        this.#failure ??= reason;
      }
      this.#tearDownRouter();
      throw error;
    }
    if (epoch === this.#epoch) return;
    router.stop();
    throw this.#tornDown();
  }

  async #hostByAddress({ code, port = 0 }: HostArguments): Promise<void> {
    if (!isText(code)) throw this.#invalid('remotes.host requires a code');
    this.#guardClient();
    const epoch = this.#epoch;
    await this.#listen({ port, authPolicy: new SharedTokenAuthPolicy({ tokens: code }) });
    const router = this.#hosting?.router;
    if (!router || epoch !== this.#epoch) throw this.#tornDown();
    const bound = router.address?.match(/:(\d+)$/)?.[1];
    if (bound)
      await this.#joinOwn(router, {
        url: `ws://127.0.0.1:${bound}`,
        auth: router.ownCredential,
        outboxLimit: KEPT_FRAMES,
      });
  }

  async #joinByAddress({ url, code }: JoinArguments): Promise<void> {
    if (!isText(url) || !isText(code)) throw this.#invalid('remotes.join requires a url and a code');
    await this.#connect({ url, auth: sharedToken(code), outboxLimit: KEPT_FRAMES });
  }

  async #hostBrokered({ code, port }: HostArguments): Promise<void> {
    const broker = this.#options.connectionBroker;
    if (!broker?.host) {
      throw this.#failed({ kind: 'not-composed' }, 'widget-remote: this hub is not composed to host webrtc sessions');
    }
    if (code !== undefined) {
      throw this.#invalid('widget-remote: a webrtc join code is minted by the signaling service; omit code');
    }
    if (port !== undefined) throw this.#invalid('widget-remote: a webrtc session binds no port; omit port');
    this.#guardClient();
    const epoch = this.#epoch;
    const brokered = await broker.host({ hubId: this.hubId }).catch((error: unknown) => {
      const { status } = detailsOf(error);
      throw this.#failed({ kind: 'mint-failed', ...(status !== undefined && { status }) }, error);
    });
    if (typeof brokered?.listen !== 'function' || typeof brokered.code !== 'string') {
      const message = 'widget-remote: the connection broker host resolver returned no listener and code';
      throw this.#failed({ kind: 'resolver-failed' }, message);
    }
    const kept = keepBrokered(brokered);
    try {
      if (epoch !== this.#epoch) throw this.#tornDown();
      if (this.#hosting) throw this.#alreadyHosting();
      this.#guardClient();
      this.#brokered = kept;
      await this.#listen({
        listen: () => brokered.listen(),
        authPolicy: new SharedTokenAuthPolicy({ tokens: brokered.code }),
        selfJoin: sharedToken(brokered.code),
        connectionBroker: { code: brokered.code, ...(brokered.endpoint && { endpoint: brokered.endpoint }) },
      });
    } catch (error) {
      if (this.#brokered === kept) this.#brokered = undefined;
      kept.end();
      throw error;
    }
  }

  async #joinBrokered({ code, endpoint }: JoinArguments): Promise<void> {
    const broker = this.#options.connectionBroker;
    if (!broker?.join) {
      throw this.#failed({ kind: 'not-composed' }, 'widget-remote: this hub is not composed to join webrtc sessions');
    }
    if (!isText(code)) throw this.#invalid('remotes.join requires a code');
    const dial = await broker.join({ code, endpoint }, { hubId: this.hubId }).catch((error: unknown) => {
      throw this.#failed(reasonWithDetail('resolver-failed', error), error);
    });
    await this.#connect({ dial, auth: sharedToken(code), outboxLimit: KEPT_FRAMES });
  }

  /** A client whose session is over makes room; any other is in the way. */
  #guardClient(): void {
    if (!this.#client) return;
    if (!['rejected', 'detached', 'superseded'].includes(this.#client.state)) throw this.#alreadyConnected();
    this.#tearDownClient();
  }

  #tearDownClient(): void {
    const client = this.#client;
    this.#client = undefined;
    this.#clientReason = undefined;
    client?.stop();
    this.#stopForwarding?.();
    this.#stopForwarding = undefined;
    this.#notifyRoster();
  }

  #tearDownRouter(reclaimHint = false): void {
    this.#epoch += 1;
    const [hosting, brokered] = [this.#hosting, this.#brokered];
    this.#hosting = undefined;
    this.#brokered = undefined;
    if (!reclaimHint) brokered?.end();
    for (const remove of hosting?.removers ?? []) remove();
    hosting?.router.stop({ reclaimHint });
    this.#notifyRoster();
  }

  #notifyRoster(): void {
    const roster = this.roster;
    const text = JSON.stringify(roster);
    if (text === this.#lastRoster) return;
    this.#lastRoster = text;
    this.#events.emit('roster-change', roster);
  }

  #changed(info?: string): void {
    const { mode, connectionState: state, sessionId } = this;
    this.#debugLog(`${mode}, ${state}`, info ?? '');
    this.#events.emit('connection-change', withoutGaps({ mode, state, sessionId, info, reason: this.#reason }));
  }

  #debugLog(text: string, ...values: unknown[]): void {
    if (this.#options.debug) console.debug(`🛰️ REMOTES: ${text}`, ...values);
  }

  #hosts(hubId: string): RemoteRouter | undefined {
    const router = this.#hosting?.router;
    return router?.peerHubIds.includes(hubId) ? router : undefined;
  }

  /** Whatever fails leaves a reason in the status. */
  async #explained<Result>(operation: () => Promise<Result>): Promise<Result> {
    try {
      return await operation();
    } catch (error) {
      if (!this.#clientReason) this.#failure ??= reasonWithDetail('internal-error', error);
      throw error;
    }
  }

  /** Notes the reason and gives the error to throw. */
  #failed(reason: StatusReason, error: unknown): Error {
    this.#failure = reason;
    return error instanceof Error ? error : new Error(String(error));
  }

  #invalid(message: string): Error {
    return this.#failed({ kind: 'invalid-request' }, message);
  }

  #alreadyConnected(): Error {
    const message = 'widget-remote: already connected; call disconnect() first';
    return this.#failed({ kind: 'already-connected' }, message);
  }

  #alreadyHosting(): Error {
    const message = 'widget-remote: already listening; call disconnect() first';
    return this.#failed({ kind: 'already-hosting' }, message);
  }

  #tornDown(): Error {
    const reason: StatusReason = { kind: 'listen-failed', detail: 'torn down while establishing' };
    return this.#failed(reason, 'widget-remote: hosting was torn down while it was being established');
  }
}

interface KeptBrokered {
  mayReclaim(): boolean;
  /** Tells the broker, once, that the hosting is over. */
  end(): void;
}

function keepBrokered(brokered: BrokeredHosting): KeptBrokered {
  let ended = false;
  return {
    mayReclaim: () => brokered.mayReclaim?.() === true,
    end() {
      if (ended) return;
      ended = true;
      void attempt('widget-remote: connection broker close hook failed', () => brokered.close?.());
    },
  };
}

async function attempt(complaint: string, action: () => unknown): Promise<void> {
  try {
    await action();
  } catch (error) {
    console.error(complaint, error);
  }
}

function sharedToken(token: string): Credential {
  return { kind: 'shared-token', token };
}

function isText(value: unknown): value is string {
  return typeof value === 'string' && value !== '';
}

/** Fields without a value are left out, as they are on every channel. */
function withoutGaps<Fields extends object>(fields: Fields): Fields {
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as Fields;
}
