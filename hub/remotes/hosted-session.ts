/*
 * Runs the session that this hub hosts: it opens a listener, attaches a router to it and connects
 * the hub to its own session through its link. A session is hosted either by address, with a code
 * from the caller, or through a broker that supplies the code; both ways lead through listen.
 * tearDown may run during the waits in between, so the epoch is compared afterwards, and a start
 * that was overtaken cleans up and fails with tornDown.
 */
import type { Remover } from '#common';
import { generateRandomId } from '#hub';
import type { ConnectionBroker } from './connection-broker.ts';
import { MAX_QUEUED_FRAMES } from './frame-outbox.ts';
import { createOneShotDial, InProcessPipe } from './in-process-pipe.ts';
import { attempt, type KeptBrokered, keepBrokered } from './kept-brokered.ts';
import { detailsOf } from './link-errors.ts';
import type { OwnLink } from './own-link.ts';
import type { PeerListener, PeerTransport } from './peer-connection.ts';
import { RemoteRouter } from './remote-router.ts';
import { type ConnectConfig, type HostArguments, isText, type ListenOptions } from './session-arguments.ts';
import type { SessionFailures } from './session-failures.ts';
import type { BrokerRecord } from './session-status.ts';
import { SharedTokenAuthPolicy, sharedToken } from './shared-token-auth-policy.ts';

export interface HostedSessionOptions {
  link: OwnLink;
  failures: SessionFailures;
  listenTransport?: () => PeerTransport;
  connectionBroker?: ConnectionBroker;
  debugLog(text: string): void;
  onChange(info?: string): void;
  onRosterChange(): void;
}

interface Hosting {
  router: RemoteRouter;
  listener: PeerListener;
  sessionId: string;
  broker?: BrokerRecord;
  brokerDown?: string;
  removers: Remover[];
}

/** The session that this hub hosts, if it does. */
export class HostedSession {
  readonly #options: HostedSessionOptions;
  readonly #link: OwnLink;
  readonly #failures: SessionFailures;
  #current: Hosting | undefined;
  /** Increased whenever a session ends, so that one that is still starting notices it. */
  #epoch = 0;
  #brokered: KeptBrokered | undefined;
  #starting: symbol | undefined;

  constructor(options: HostedSessionOptions) {
    this.#options = options;
    this.#link = options.link;
    this.#failures = options.failures;
  }

  get current(): Readonly<Hosting> | undefined {
    return this.#current;
  }

  async host(hubId: string, args: HostArguments): Promise<void> {
    // The current session is set only when its listener is up, so the starting mark is what stops
    // a second host call before that.
    if (this.#current || this.#starting) throw this.#failures.alreadyHosting();
    const start = Symbol('host');
    this.#starting = start;
    try {
      await (args.transport === 'webrtc' ? this.#hostBrokered(hubId, args) : this.#hostByAddress(hubId, args));
    } finally {
      // Another session may have been started since this one ended.
      if (this.#starting === start) this.#starting = undefined;
    }
  }

  async listen(hubId: string, options: ListenOptions): Promise<void> {
    if (this.#current) throw this.#failures.alreadyHosting();
    this.#failures.reason = undefined;
    const epoch = this.#epoch;
    const { sessionId = generateRandomId('s'), routerId, authPolicy, identifyTimeoutMs, selfJoin } = options;
    const router = new RemoteRouter({
      hubId,
      routerId,
      sessionId,
      authPolicy,
      identifyTimeoutMs,
      debugLog: this.#options.debugLog,
      onPeersChange: () => {
        // Ignores changes from a router that isn't current yet or whose session has ended.
        if (this.#current?.router !== router) return;
        this.#options.onChange();
        this.#options.onRosterChange();
      },
    });
    const listener = await this.#bringUpListener(options);
    // While the listener was opening, tearDown may have run or another listen call may have
    // finished first. This listener then belongs to no session and must be closed here. A failure
    // to close is only logged, so the caller still gets the real reason.
    if (epoch !== this.#epoch || this.#current) {
      await attempt('widget-remote: listener close failed', () => listener.close());
      throw epoch === this.#epoch ? this.#failures.alreadyHosting() : this.#failures.tornDown();
    }
    const hosting: Hosting = { router, listener, sessionId, broker: options.connectionBroker, removers: [] };
    // Set before the router is attached, so that tearDown finds the router and the removers if one
    // of the next steps throws.
    this.#current = hosting;
    try {
      router.attach(listener);
      this.#follow(hosting);
    } catch (error) {
      this.tearDown();
      throw this.#failures.withDetail('listen-failed', error);
    }
    this.#options.onChange(listener.address);
    if (selfJoin) {
      // The router gets one end of the pipe, and the dial hands out the other end once.
      const [own, routers] = InProcessPipe.createPair();
      router.acceptConnection(routers, { selfJoin: true });
      await this.#joinOwn(hubId, router, { dial: createOneShotDial(own), auth: selfJoin });
    }
    this.#failures.reason = undefined;
  }

  /** Ends the session. The other hubs are told whether this one may return, which is only possible with a broker. */
  tearDown({ mayReclaim = false } = {}): void {
    this.#epoch += 1;
    this.#starting = undefined;
    // Both fields are emptied before anything is stopped, so peer changes reported during the stop
    // no longer match the current router, and a repeated call finds nothing to end.
    const [current, brokered] = [this.#current, this.#brokered];
    // Both the caller and the broker must agree to a return. In any other case the broker is told
    // that the session has ended.
    const reclaimHint = mayReclaim && brokered?.mayReclaim() === true;
    this.#current = undefined;
    this.#brokered = undefined;
    if (!reclaimHint) brokered?.end();
    for (const remove of current?.removers ?? []) remove();
    current?.router.stop({ reclaimHint });
    this.#options.onRosterChange();
  }

  /**
   * Port 0 lets the system choose a free port, so the real one is read from the router's address
   * once it listens.
   */
  async #hostByAddress(hubId: string, { code, port = 0 }: HostArguments): Promise<void> {
    if (!isText(code)) throw this.#failures.invalid('remotes.host requires a code');
    this.#link.makeRoom();
    const epoch = this.#epoch;
    await this.listen(hubId, { port, authPolicy: new SharedTokenAuthPolicy({ tokens: code }) });
    const router = this.#current?.router;
    if (!router || epoch !== this.#epoch) throw this.#failures.tornDown();
    // An address that ends in ":8123" gives "8123". Without a port at its end, the session stays
    // up, but the hub doesn't join it here.
    const bound = router.address?.match(/:(\d+)$/)?.[1];
    if (!bound) return;
    const auth = router.ownCredential;
    await this.#joinOwn(hubId, router, { url: `ws://127.0.0.1:${bound}`, auth, outboxLimit: MAX_QUEUED_FRAMES });
  }

  async #hostBrokered(hubId: string, { code, port }: HostArguments): Promise<void> {
    const broker = this.#options.connectionBroker;
    if (!broker?.host) {
      throw this.#failures.notComposed('widget-remote: this hub is not composed to host webrtc sessions');
    }
    // A code or a port would have no effect on a brokered session, so they are refused rather than
    // ignored.
    if (code !== undefined) {
      throw this.#failures.invalid('widget-remote: a webrtc join code is minted by the signaling service; omit code');
    }
    if (port !== undefined) throw this.#failures.invalid('widget-remote: a webrtc session binds no port; omit port');
    this.#link.makeRoom();
    const epoch = this.#epoch;
    const brokered = await broker.host({ hubId }).catch((error: unknown) => {
      const { status } = detailsOf(error);
      throw this.#failures.because({ kind: 'mint-failed', ...(status !== undefined && { status }) }, error);
    });
    if (typeof brokered?.listen !== 'function' || typeof brokered.code !== 'string') {
      const message = 'widget-remote: the connection broker host resolver returned no listener and code';
      throw this.#failures.because({ kind: 'resolver-failed' }, message);
    }
    // From here on the broker has to be told if the start fails. Both tearDown and the catch below
    // may do so, and the wrapper passes on only the first call.
    const kept = keepBrokered(brokered);
    try {
      if (epoch !== this.#epoch) throw this.#failures.tornDown();
      if (this.#current) throw this.#failures.alreadyHosting();
      this.#link.makeRoom();
      // Set before listen, because a failed self-join calls tearDown, which finds the broker
      // through this field.
      this.#brokered = kept;
      await this.listen(hubId, {
        listen: () => brokered.listen(),
        authPolicy: new SharedTokenAuthPolicy({ tokens: brokered.code }),
        selfJoin: sharedToken(brokered.code),
        connectionBroker: { code: brokered.code, ...(brokered.endpoint && { endpoint: brokered.endpoint }) },
      });
    } catch (error) {
      // A tearDown may have emptied the field, and a newer session may have filled it since, so
      // only this call's own value is removed.
      if (this.#brokered === kept) this.#brokered = undefined;
      kept.end();
      throw error;
    }
  }

  /**
   * A listen function from the caller comes first, as for brokered sessions, then the transport in
   * the options, and last the configured one.
   */
  async #bringUpListener(options: ListenOptions): Promise<PeerListener> {
    const { listen, port = 0, host, maxPayloadBytes } = options;
    const transport = options.transport ?? this.#options.listenTransport?.();
    if (!listen && !transport) {
      throw this.#failures.notComposed(
        'widget-remote: listening is not supported on this runtime (no listen transport configured); ws hosting needs a server socket, and brokered hosting needs a composed connectionBroker.host resolver',
      );
    }
    try {
      return await (listen?.() ?? (transport as PeerTransport).listen({ port, host }, { maxPayloadBytes }));
    } catch (error) {
      throw this.#failures.withDetail('listen-failed', error);
    }
  }

  #follow(hosting: Hosting): void {
    const { listener, removers } = hosting;
    const followers = [
      listener.onPendingJoinsChange?.(() => this.#options.onChange()),
      listener.onConnectionBrokerDown?.(({ reason }) => {
        // Kept on the session, so that readers of current can still see the reason after the
        // change was reported.
        hosting.brokerDown = reason;
        this.#options.onChange(reason);
      }),
    ];
    removers.push(...followers.filter((remove) => remove !== undefined));
  }

  /** Connects the host to its own session like any other hub. If that fails, the session can't start. */
  async #joinOwn(hubId: string, router: RemoteRouter, config: ConnectConfig): Promise<void> {
    const epoch = this.#epoch;
    const before = this.#link.client;
    try {
      await this.#link.connect(hubId, config);
    } catch (error) {
      // If the session was ended during the connect, a newer one may be current, so nothing is
      // torn down here.
      if (epoch !== this.#epoch) throw this.#failures.tornDown();
      // The link is torn down only if the connect gave it another client; otherwise it still has
      // the one from before. Its reason is read first and is used unless a failure is already
      // recorded.
      if (this.#link.client !== before) {
        const reason = this.#link.reason;
        this.#link.tearDown();
        this.#failures.reason ??= reason;
      }
      this.tearDown();
      throw error;
    }
    if (epoch === this.#epoch) return;
    // The connect succeeded, but the session had ended by then. The router is stopped directly,
    // because the current session may be empty or a newer one.
    router.stop();
    throw this.#failures.tornDown();
  }
}
