/*
 * Connects a hub to a session's router, keeps that link alive and exchanges messages over it.
 * #establish dials, identifies the hub, renews its subscriptions and then opens the outbox, and
 * start and #retry both go through it. Outgoing messages enter at forwardPublish and wait in the
 * outbox while there is no link. Incoming frames enter at #receive, which handles control frames
 * and passes the others to #inject. Handlers compare their connection with #connection, so
 * replacing or clearing that field silences an old link. Once #end or #stopped is set, the client
 * isn't used again.
 */
import type { Remover } from '#common';
import { type MessageEnvelope, type MessagingService, PROTOCOL_VERSION, RecentIdSet } from '#hub';
import type { ByteLane } from './byte-lane.ts';
import { ConnectionDiagnostics } from './connection-diagnostics.ts';
import { FrameOutbox, MAX_QUEUED_FRAMES } from './frame-outbox.ts';
import type { AcceptLaneOptions, PipeCharacteristics } from './lane-multiplexer.ts';
import { detailsOf, IdentifyFailedError, textOf } from './link-errors.ts';
import type { ConnectionInfo, Dial, PeerConnection } from './peer-connection.ts';
import { startTimer } from './quiet-timer.ts';
import {
  type Credential,
  createRemoteEnvelope,
  fromSessionWireTopic,
  isControlFrame,
  isFederatedTopic,
  isRemoteAppFrame,
  isSessionTopic,
  type RemoteEnvelope,
  RemotesControlType,
  RemotesErrorCode,
  ROUTER_CONTROL_TOPIC,
  type Roster,
  toSessionWireTopic,
} from './remote-envelope.ts';
import { RemotesCapability } from './remotes-capability.ts';
import { type ClientState, reasonWithDetail, type StatusReason } from './session-status.ts';

/**
 * Time from sending Identify until the router must have answered.
 */
const IDENTIFY_TIMEOUT_MS = 10_000;
/**
 * How long the client keeps trying to return after the host left but may still come back.
 */
const RECLAIM_GRACE_MS = 30_000;
const OUTBOX_LIMIT = 100;
/** The prefix of a hub's internal channel messages. These are never published, so no other hub may send them. */
const CHANNEL_PROTOCOL = 'qvn.v1.';

export interface ClientSettings {
  hubId: string;
  messaging: MessagingService;
  dial: Dial;
  /** The name of the other end in the log and the status. */
  endpoint?: string;
  auth: Credential;
  /** Maximum number of messages that wait while there is no link. */
  outboxLimit?: number;
  /**
   * Without a setting, retries start after 500 ms and wait at most 15 seconds. With "never", a
   * lost link ends the client.
   */
  reconnect?: 'never' | { minDelayMs?: number; maxDelayMs?: number };
  /**
   * Asked again on each connection and for each incoming message that gets that far, so the answer
   * may change over time.
   */
  getFederatedTopics(): readonly string[];
  getWidgetCapabilities(channelId: string): readonly string[] | undefined;
  onRosterChange?(): void;
  onStateChange?(state: ClientState, info?: string, reason?: StatusReason): void;
}

/**
 * The final states. A client that has one of them doesn't reconnect.
 */
type End = 'rejected' | 'detached' | 'superseded';

/** The hub's own link to a session: sends what the hub publishes, and receives what the others publish. */
export class RemoteClient {
  readonly #settings: ClientSettings;
  readonly #outbox: FrameOutbox;
  /** To recognise duplicates: after a broken link, hubs send unconfirmed frames again. */
  readonly #seen = new RecentIdSet(2 * MAX_QUEUED_FRAMES);
  /** Topics that were unsubscribed since the last link broke. The router may still have the subscriptions. */
  readonly #removedTopics = new Set<string>();
  readonly #warnedChannels = new Set<string>();
  /**
   * Aborted once, in stop, and not replaced, so a stopped client can't dial again.
   */
  readonly #dialing = new AbortController();
  readonly #diagnostics = new ConnectionDiagnostics();
  #connection: PeerConnection | undefined;
  /**
   * True only after the router has accepted the hub. #connection is already set while the hub is
   * still identifying itself.
   */
  #connected = false;
  #stopped = false;
  #end: End | undefined;
  /**
   * Number of retries since the last success. 0 during the first connection, which is how #closed
   * recognises it.
   */
  #attempt = 0;
  #stopRetry: Remover | undefined;
  /**
   * The time, as given by Date.now, at which waiting for the host ends. Undefined if the host
   * isn't being waited for.
   */
  #graceEnds: number | undefined;
  /**
   * Id of the message that #inject is republishing, by which forwardPublish knows not to send it
   * back.
   */
  #injected: string | undefined;
  #connectionId: string | undefined;
  #sessionId: string | undefined;
  #roster: Roster | undefined;

  constructor(settings: ClientSettings) {
    this.#settings = settings;
    const limit = settings.outboxLimit ?? OUTBOX_LIMIT;
    let warned = false;
    this.#outbox = new FrameOutbox({
      limit,
      // Reads both ids when it is called, because they are unknown until the router has identified
      // the hub and can differ after a reconnect.
      toWire: (frame) => ({
        ...frame,
        topic: toSessionWireTopic(frame.topic, this.#sessionId),
        channel: this.#connectionId,
      }),
      onOverflow() {
        if (!warned) console.warn(`widget-remote: pre-open outbox exceeded ${limit} frames; dropping oldest`);
        warned = true;
      },
    });
  }

  get state(): ClientState {
    // The final state comes first, so a rejected client that is stopped still shows "rejected" and
    // not "idle".
    if (this.#end) return this.#end;
    if (this.#stopped) return 'idle';
    if (this.#connected) return 'connected';
    return this.#attempt > 0 ? 'reconnecting' : 'connecting';
  }

  get sessionId(): string | undefined {
    return this.#sessionId;
  }

  get roster(): Roster | undefined {
    return this.#roster;
  }

  get endpoint(): string {
    return this.#settings.endpoint ?? '(dial factory)';
  }

  /** Whether a message of the session is being delivered in this hub at the moment. */
  get injecting(): boolean {
    return this.#injected !== undefined;
  }

  /** Connects to the session. Rejects if that fails: only a link that was established before is retried. */
  async start(): Promise<void> {
    this.#report('connecting', this.endpoint);
    await this.#establish();
  }

  stop(): void {
    if (this.#stopped) return;
    this.#stopped = true;
    // A dial that ignores the signal and still returns a link is dealt with in #establish, which
    // closes that link.
    this.#dialing.abort();
    this.#release();
  }

  /** Ends the client for good after a connection attempt that can't be repeated. */
  parkDetached(error: unknown): void {
    this.#detach(textOf(error), dialReason(error));
    this.stop();
  }

  /** Called when the hub has published a message. Sends it to the session if it may leave the hub. */
  forwardPublish(envelope: MessageEnvelope): void {
    // The channel is only used for the capability check. It stays out of the message, and the
    // outbox puts the connection id in its place.
    const { id, ts, type, topic, data, cid, channel } = envelope;
    // A message that came from the session is published here too and leads back to this method.
    // Without the id check it would return to the session.
    if (id === this.#injected || !isFederatedTopic(topic) || this.#over) return;
    if (isSessionTopic(topic) && !this.#maySpeak(channel)) return;
    const { hubId } = this.#settings;
    this.#outbox.send({ v: PROTOCOL_VERSION, id, ts, type, topic, data, ...(cid && { cid }), from: hubId });
  }

  notifyTopicAdded(topic: string): void {
    // Without a link nothing needs to be sent, because #establish subscribes to all current
    // topics.
    this.#removedTopics.delete(topic);
    if (this.#connected) this.#control(RemotesControlType.Subscribe, { topic: this.#toWire(topic) });
  }

  notifyTopicRemoved(topic: string): void {
    if (this.#connected) this.#control(RemotesControlType.Unsubscribe, { topic: this.#toWire(topic) });
    else this.#removedTopics.add(topic);
  }

  async openByteLane(label: string): Promise<ByteLane | null> {
    // The result is null if there is no open link or if the link has no byte lanes.
    return this.#openConnection?.openByteLane?.(label) ?? null;
  }

  async acceptByteLane(label: string, options?: AcceptLaneOptions): Promise<ByteLane | null> {
    return this.#openConnection?.acceptByteLane?.(label, options) ?? null;
  }

  pipeCharacteristics(): PipeCharacteristics | undefined {
    return this.#openConnection?.pipeCharacteristics;
  }

  async connectionDiagnostic(): Promise<ConnectionInfo | undefined> {
    return this.#connection && this.#diagnostics.read(this.#connection);
  }

  get #over(): boolean {
    return this.#stopped || this.#end !== undefined;
  }

  get #openConnection(): PeerConnection | undefined {
    return this.#connection?.state === 'open' ? this.#connection : undefined;
  }

  async #establish(): Promise<void> {
    const connection = await this.#dial();
    // The client may have been stopped while it was dialling. The new link has no owner then and
    // must be closed here.
    if (this.#over) return connection.close();
    // Must be set before #identify, which sends through this field, and before frames arrive,
    // since #receive ignores other connections.
    this.#connection = connection;
    connection.onFrame((frame) => this.#receive(connection, frame));
    connection.onClose(() => this.#closed(connection));
    try {
      await this.#identify(connection);
    } catch (error) {
      // Forgotten before it is closed, so #closed doesn't treat it as a broken link too. The error
      // goes to the caller of start or to #retry.
      if (this.#connection === connection) this.#connection = undefined;
      connection.close();
      throw error;
    }
    // The session may have ended in the meantime.
    if (this.#connection !== connection || this.#over) return;
    // Must come before the topics are handled. While it is false, notifyTopicRemoved would send
    // nothing and only note the topic again.
    this.#connected = true;
    this.#attempt = 0;
    this.#graceEnds = undefined;
    for (const topic of this.#removedTopics) this.notifyTopicRemoved(topic);
    this.#removedTopics.clear();
    // Subscribing comes after unsubscribing, so a topic that is in both lists ends up subscribed.
    for (const topic of this.#settings.getFederatedTopics()) this.notifyTopicAdded(topic);
    // Opened last, so waiting messages follow the subscriptions.
    this.#outbox.open(connection);
    this.#report('connected', this.endpoint);
  }

  async #dial(): Promise<PeerConnection> {
    let pending = true;
    try {
      return await this.#settings.dial({
        attempt: this.#attempt,
        signal: this.#dialing.signal,
        onStatus: ({ kind, untilMs }) => {
          // A status that arrives after the dial has settled is ignored, or it could replace a
          // newer one.
          if (!pending || this.#over || kind !== 'awaiting-approval') return;
          // The state stays as it is, "connecting" or "reconnecting". Only the info and the reason
          // are new.
          this.#report(this.state, 'awaiting approval', { kind, ...(untilMs !== undefined && { untilMs }) });
        },
      });
    } finally {
      pending = false;
    }
  }

  async #identify(connection: PeerConnection): Promise<void> {
    const { hubId, auth } = this.#settings;
    const removers: Remover[] = [];
    try {
      // The first outcome counts: the Identified frame resolves, while a timeout, a closed link or
      // an Error frame rejects. #receive sees the same frames and stores the ids.
      await new Promise<void>((resolve, reject) => {
        const fail = (message: string) => reject(new IdentifyFailedError(`widget-remote: ${message}`));
        removers.push(
          startTimer(IDENTIFY_TIMEOUT_MS, () => fail('identify timed out')),
          connection.onClose(() => fail('connection closed during identify')),
          connection.onFrame((frame) => {
            if (!isControlFrame(frame)) return;
            if (frame.type === RemotesControlType.Identified) resolve();
            const { code, message } = errorOf(frame);
            if (frame.type === RemotesControlType.Error) fail(`identify rejected (${code}): ${message}`);
          }),
        );
        // Sent after the handlers are in place, so that even an immediate answer is noticed.
        this.#control(RemotesControlType.Identify, {
          hubId,
          auth,
          capabilities: { protocolVersion: PROTOCOL_VERSION },
        });
      });
    } finally {
      // Also runs after a failure, so neither the timer nor the handlers outlive the attempt.
      for (const remove of removers) remove();
    }
  }

  #receive(connection: PeerConnection, frame: RemoteEnvelope): void {
    if (this.#connection !== connection) return;
    if (!isControlFrame(frame)) {
      this.#inject(frame);
      return;
    }
    const data = (frame.data ?? {}) as Record<string, unknown>;
    if (frame.type === RemotesControlType.Identified) {
      this.#connectionId = data.connectionId as string;
      this.#sessionId = data.sessionId as string;
    } else if (frame.type === RemotesControlType.Roster) {
      const { members, routerHubId } = data;
      // A malformed roster is ignored, and the previous one stays.
      const isRoster = Array.isArray(members) && members.every((member) => typeof member === 'string');
      if (isRoster && typeof routerHubId === 'string') this.#setRoster({ members: [...members], routerHubId });
    } else if (frame.type === RemotesControlType.Error) {
      this.#fail(connection, frame);
    }
  }

  /** Publishes another hub's message in this one, if it has subscribers here. */
  #inject(frame: RemoteEnvelope): void {
    // The hub's own messages have already been published here, so they are skipped if they come
    // back.
    if (!isRemoteAppFrame(frame) || frame.from === this.#settings.hubId) return;
    const { v, id, ts, type, data, cid, from } = frame;
    const topic = fromSessionWireTopic(frame.topic, this.#sessionId);
    // A message is dropped if its topic can't be translated for this session, or if nobody in this
    // hub wants the topic at present.
    if (!topic || type.startsWith(CHANNEL_PROTOCOL) || !this.#settings.getFederatedTopics().includes(topic)) return;
    // The sender is part of the key, because two hubs may use the same id for different messages.
    const key = `${from} ${id} ${topic}`;
    if (this.#seen.has(key)) return;
    this.#seen.add(key);
    // Only set while republish runs, and cleared even if it throws. Otherwise a later message with
    // this id would be held back.
    this.#injected = id;
    try {
      this.#settings.messaging.republish({ v, id, ts, type, topic, data, ...(cid && { cid }), from });
    } finally {
      this.#injected = undefined;
    }
  }

  #fail(connection: PeerConnection, frame: RemoteEnvelope): void {
    const { code, message, mayReclaim } = errorOf(frame);
    const info = `${code}: ${message}`;
    if (code === RemotesErrorCode.RoutingSuperseded) {
      // The final state is set before the link closes, so #closed finds the client over and
      // doesn't reconnect.
      this.#finish('superseded', info, { kind: 'superseded' });
      connection.close();
    } else if (code === RemotesErrorCode.RoutingSessionClosed) {
      if (this.#over) return;
      // Without permission to wait for the host, or without reconnecting, the session is over at
      // once.
      if (!mayReclaim || this.#settings.reconnect === 'never') {
        this.#detach('session closed by host', { kind: 'session-closed' });
        return;
      }
      this.#graceEnds = Date.now() + RECLAIM_GRACE_MS;
      // Drops the link first, so its close event is ignored and the retry below is the only one.
      this.#disconnect();
      this.#scheduleReconnect({ kind: 'session-closed' });
    } else if (code.startsWith('auth.')) {
      this.#finish('rejected', info, { kind: 'auth-rejected', code });
      connection.close();
    } else {
      // Other errors don't affect the link.
      console.warn(`widget-remote: router error (${code}): ${message}`);
    }
  }

  #closed(connection: PeerConnection): void {
    if (this.#connection !== connection) return;
    // Read before #disconnect, which resets it.
    const wasConnected = this.#connected;
    this.#disconnect();
    // A first connection that breaks while identifying is not retried here. #identify rejects, and
    // the caller of start gets the error.
    if (this.#over || (!wasConnected && this.#attempt === 0)) return;
    if (this.#settings.reconnect === 'never') {
      this.#detach('link dropped and reconnect is disabled', { kind: 'link-lost' });
      return;
    }
    this.#scheduleReconnect(connection.closeCause === 'ice-failed' ? { kind: 'ice-failed' } : undefined);
  }

  #scheduleReconnect(cause?: StatusReason): void {
    // If a link closes while a retry is identifying, both #closed and #retry arrive here. The
    // second finds the timer running and does nothing.
    if (this.#stopRetry || this.#detachAfterGrace()) return;
    // While the host is awaited, that remains the reason shown, even if the latest attempt failed
    // for another one.
    const reason: StatusReason | undefined = this.#graceEnds ? { kind: 'session-closed' } : cause;
    const { reconnect } = this.#settings;
    const { minDelayMs = 500, maxDelayMs = 15_000 } = typeof reconnect === 'object' ? reconnect : {};
    this.#attempt += 1;
    // Doubles with each attempt up to the maximum. With the defaults, attempt 1 waits 500 ms and
    // attempt 5 waits 8000 ms, and attempt 6 would wait 16,000 ms but is cut to 15,000.
    const delay = Math.min(minDelayMs * 2 ** (this.#attempt - 1), maxDelayMs);
    this.#stopRetry = startTimer(delay, () => {
      // Cleared first, or a failed retry couldn't schedule the next one.
      this.#stopRetry = undefined;
      // The grace period may have run out during the wait, so it is checked again before dialling.
      if (!this.#over && !this.#detachAfterGrace()) void this.#retry();
    });
    this.#report('reconnecting', `retry ${this.#attempt} in ${delay}ms`, reason);
  }

  async #retry(): Promise<void> {
    try {
      await this.#establish();
    } catch (error) {
      // Stopping the client or ending the session also makes an attempt fail, and that needs no
      // further report.
      if (this.#over) return;
      if (detailsOf(error).terminal) this.#detach(textOf(error), dialReason(error));
      else this.#scheduleReconnect(reasonWithDetail('dial-failed', error));
    }
  }

  #detachAfterGrace(): boolean {
    if (this.#graceEnds === undefined || Date.now() < this.#graceEnds) return false;
    this.#detach('session closed by host', { kind: 'session-closed' });
    return true;
  }

  #detach(info: string, reason: StatusReason): void {
    if (this.#end === 'detached') return;
    // Set before the link is released, so callbacks that run meanwhile already see the final
    // state.
    this.#end = 'detached';
    this.#release();
    this.#report('detached', info, reason);
  }

  /**
   * Leaves the link open. The caller closes it afterwards, and #closed then does the clean-up.
   */
  #finish(end: End, info: string, reason: StatusReason): void {
    this.#end = end;
    this.#report(end, info, reason);
  }

  /**
   * Used when the client ends. Unlike #disconnect, which also runs before a retry, it cancels the
   * retry and empties the outbox.
   */
  #release(): void {
    this.#graceEnds = undefined;
    this.#stopRetry?.();
    this.#stopRetry = undefined;
    this.#disconnect();
    this.#outbox.clear();
  }

  /** Closes the connection. It is forgotten first, so that its "close" event isn't handled as a broken link. */
  #disconnect(): void {
    const connection = this.#connection;
    this.#connection = undefined;
    this.#connected = false;
    this.#outbox.close();
    connection?.close();
    this.#setRoster(undefined);
  }

  #setRoster(roster: Roster | undefined): void {
    // Losing a roster that was never received isn't a change, so nobody is called.
    if (!roster && !this.#roster) return;
    this.#roster = roster;
    this.#settings.onRosterChange?.();
  }

  #maySpeak(channelId: string | undefined): boolean {
    // Messages without a channel may pass. A channel whose capabilities are unknown is refused,
    // like one that lacks the capability.
    if (!channelId || this.#settings.getWidgetCapabilities(channelId)?.includes(RemotesCapability.Session)) return true;
    if (!this.#warnedChannels.has(channelId)) {
      this.#warnedChannels.add(channelId);
      console.warn(
        `widget-remote: widget "${channelId}" publishes on a session topic without the "${RemotesCapability.Session}" capability; its session traffic stays hub-local`,
      );
    }
    return false;
  }

  #toWire(topic: string): string {
    return toSessionWireTopic(topic, this.#sessionId);
  }

  #control(type: string, data: Record<string, unknown>): void {
    // Does nothing if there is no connection.
    this.#connection?.send(createRemoteEnvelope(ROUTER_CONTROL_TOPIC, type, data, { from: this.#settings.hubId }));
  }

  #report(state: ClientState, info?: string, reason?: StatusReason): void {
    this.#settings.onStateChange?.(state, info, reason);
  }
}

/**
 * Accepts data of any shape. Missing or wrongly typed fields become "unknown", an empty message
 * and false, and mayReclaim must be exactly true.
 */
function errorOf({ data }: RemoteEnvelope): { code: string; message: string; mayReclaim: boolean } {
  const { code, message, details } = (data ?? {}) as Record<string, unknown>;
  return {
    code: typeof code === 'string' ? code : 'unknown',
    message: typeof message === 'string' ? message : '',
    mayReclaim: (details as { mayReclaim?: unknown } | undefined)?.mayReclaim === true,
  };
}

/** Returns the reason for a failed connection attempt that can't be repeated. */
function dialReason(error: unknown): StatusReason {
  const { verdict } = detailsOf(error);
  // Other verdicts, or none, give the general "dial-rejected" reason with the details of the
  // error.
  return verdict && ['denied', 'busy', 'expired'].includes(verdict)
    ? { kind: 'join-denied', verdict }
    : reasonWithDetail('dial-rejected', error);
}
