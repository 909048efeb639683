/*
 * Carries typed messages, remote calls, topic publications and pings between two ends over a
 * shared transport. An outgoing payload passes through `sendMessage`, which encrypts it in its
 * channel's outbound queue and hands the frame to the transport. An incoming frame enters at
 * `processMessageEvent`: handshake and token frames go straight to their step, while ordinary ones
 * are validated, decrypted in the inbound queue and then sorted by type. Calls and pings keep a
 * pending entry that a later response settles. A transport must exist before `initialize` or
 * `openChannel`, and ordinary messages leave a channel only once it is opened.
 */
import type { Remover } from '#common';
import {
  type CryptoAdapter,
  type InvokeHandler,
  type MessageEnvelope,
  MessageType,
  prepareSigningKeys,
} from '../protocol/index.ts';
import { generateUniversalUniqueId, localDomain } from '../util/index.ts';
import { Channels } from './channels.ts';
import { createMessageTransport } from './create-transport.ts';
import { bareFrame, Handshakes } from './handshakes.ts';
import { Invocations, type InvokeAnswer } from './invocations.ts';
import { KeyedSequencer, KeyedSequencerAbandonedError } from './keyed-sequencer.ts';
import type {
  ChannelOptions,
  InvokeOptions,
  MessageHandler,
  MessagingOptions,
  OpenedChannel,
  Operations,
  SendOptions,
  TypedMessaging,
} from './options.ts';
import { plainPayload, readFrame, securePayload } from './payload.ts';
import { Pending } from './pending.ts';
import { RecentIdSet } from './recent-id-set.ts';
import {
  type PublishObserver,
  type SubscriptionObserver,
  type TopicGate,
  type TopicHandler,
  Topics,
} from './topics.ts';
import type { MessageTransport, PeerDescription } from './transport.ts';

/**
 * Used when the caller of `invoke` gives no `timeout`.
 */
const INVOKE_TIMEOUT_MS = 10_000;
const PING_TIMEOUT_MS = 5000;

/**
 * Either end of the hub's channels: one service has many channels over one transport. A channel's frames are sent and
 * handled in their order, although they are encrypted and decrypted in parallel.
 */
export class MessagingService {
  readonly name: string;
  protected readonly debug: boolean;
  protected readonly cryptoAdapter: CryptoAdapter;
  protected readonly channels: Channels;
  protected readonly handshakes: Handshakes;
  protected transport: MessageTransport | undefined;
  /**
   * Applies to channels whose options leave `encrypted` undefined.
   */
  readonly #encryptMessages: boolean;
  /**
   * Shared by all channels, so an id taken in on one channel is refused on another as well.
   */
  readonly #processed = new RecentIdSet(1000);
  readonly #invocations = new Invocations();
  readonly #topics = new Topics();
  /**
   * Keyed by channel id, with at most one pending ping for a channel. A response or the timeout
   * removes the entry.
   */
  readonly #pings = new Map<string, Pending<true>>();
  /**
   * The arrays are replaced, not changed in place, so a dispatch under way finishes with the list
   * it started with even if a handler adds or removes another.
   */
  readonly #typeHandlers = new Map<string, MessageHandler[]>();
  /**
   * Field initializers run before the constructor body, when `name` is still unset. That is fine
   * here because the stall callback reads it only when it is called.
   */
  readonly #outbound = this.#sequencer('Messaging send queue stalled; releasing');
  readonly #inbound = this.#sequencer('Messaging receive queue stalled; releasing');
  #catchAll: MessageHandler | undefined;

  constructor(options: MessagingOptions) {
    this.name = options.name ?? 'Unnamed';
    this.debug = options.debug ?? false;
    this.cryptoAdapter = options.cryptoAdapter;
    this.channels = new Channels(options.cryptoAdapter);
    // The transport is passed as a function because it is assigned further down and a subclass may
    // replace it later.
    this.handshakes = new Handshakes(this.channels, () => this.transport);
    this.#encryptMessages = options.encryptMessages ?? true;
    // A ready transport wins over `transportType`. With neither, construction succeeds, but
    // `initializeTransport` and `openChannel` throw.
    this.transport =
      options.transport ?? (options.transportType ? createMessageTransport(options.transportType) : undefined);
  }

  registerPeer(channelId: string, peer: PeerDescription): void {
    this.transport?.registerPeer?.(channelId, peer);
  }

  /**
   * Key preparation is started but not awaited, so the result depends on the transport alone. The
   * wide return type leaves room for a subclass to resolve to a value.
   */
  async initialize(handler?: MessageHandler): Promise<unknown> {
    // If this fails, the first request for a token tries again, and reports the error.
    prepareSigningKeys(this.cryptoAdapter).catch(() => {});
    return this.initializeTransport(handler);
  }

  protected async initializeTransport(handler?: MessageHandler): Promise<void> {
    // Set before the transport starts, so that early frames find it. It also replaces a catch-all
    // given to `onMessage` before, even when `handler` is undefined.
    this.#catchAll = handler;
    if (!this.transport) throw new Error('Cannot initialize messaging service: no transport configured');
    // Attached before the transport is initialized, so a frame that arrives during the start isn't
    // missed. The promise can be discarded because `processMessageEvent` catches its own errors.
    this.transport.onMessage((frame) => void this.processMessageEvent(frame));
    await this.transport.initialize();
  }

  /** Ends the service. Pending pings time out. */
  destroy(): void {
    this.#invocations.destroy();
    this.transport?.destroy();
    this.#outbound.destroy();
    this.#inbound.destroy();
    this.channels.clear();
    this.#processed.clear();
    this.#typeHandlers.clear();
    this.#topics.clear();
    this.#catchAll = undefined;
  }

  /** Opens a channel. If it is open already, this only issues a new token: its state and its keys stay. */
  async openChannel(channelId: string, options: ChannelOptions = {}): Promise<OpenedChannel> {
    if (!this.transport) throw new Error('Cannot open channel: transport not initialized');
    // Only undefined falls back to the service's setting: with a service that encrypts, `{
    // encrypted: false }` still gives a plain channel.
    const { encrypted = this.#encryptMessages, capabilities } = options;
    const place = { channelId, localDomain: localDomain(), remoteDomain: this.transport.getPeerOrigin(channelId) };
    const binding = { ...place, transportType: this.transport.type, encrypted, capabilities };
    const issuer = await this.channels.open(binding);
    return {
      ...place,
      // A getter, so each read asks the issuer for a token again. Spreading or copying the
      // returned object reads it too; keep the value if the same token is needed twice.
      get remoteToken() {
        return issuer.generateRemoteToken();
      },
    };
  }

  /**
   * Clears what is kept under this channel id in both queues and in the topics, so that a later
   * channel with the same id doesn't meet it. A pending ping isn't cancelled and ends by its
   * timeout.
   */
  async closeChannel(channelId: string): Promise<void> {
    this.channels.close(channelId);
    this.transport?.unregisterPeer?.(channelId);
    this.#outbound.clear(channelId);
    this.#inbound.clear(channelId);
    this.#topics.removeChannelEverywhere(channelId);
  }

  /**
   * Uses the issuer of a channel that exists already. It doesn't open one, and rejects if there is
   * none.
   */
  async reissueToken(channelId: string): Promise<string> {
    const issuer = this.channels.get(channelId)?.auth;
    if (!issuer) throw new Error(`Cannot reissue token: no live auth for channel "${channelId}"`);
    return issuer.generateRemoteToken();
  }

  /** Sends a message. Returns whether it was given to the transport. Never rejects. */
  async sendMessage(channelId: string, type: string, payload?: unknown, options: SendOptions = {}): Promise<boolean> {
    const channel = this.channels.get(channelId);
    const { transport } = this;
    // An encrypted channel without an encoder counts as unusable. Otherwise its payload would fall
    // through to `plainPayload` below and leave unencrypted.
    if (!channel || !transport || (channel.encrypted && !channel.encoder)) {
      console.warn('Unable to send message', this.name, channelId);
      return false;
    }
    // A message sent before the handshake is complete is dropped, not queued. The caller learns
    // this from the false result and has to send it again.
    if (!channel.opened) {
      this.debugLog('Skipping sendMessage: channel not open', channelId, type);
      return false;
    }
    const { id, ...marks } = options;
    // The id is spread only if it is truthy, so that an undefined or empty one can't overwrite the
    // header's own. The receiver drops frames without an id.
    const header = { ...bareFrame(type, channelId), ...marks, ...(id && { id }) };
    // Held in a local, so that this frame uses the present encoder even if the channel's changes
    // while the frame waits in the queue.
    const { encoder } = channel;
    try {
      // Without an encoder nothing is awaited, and the frame reaches the transport before
      // `sendMessage` returns its promise. With one, it waits for its turn among the channel's
      // frames.
      const secured = encoder && (await this.#outbound.run(channelId, () => securePayload(encoder, payload)));
      transport.send(channelId, { ...header, ...(secured ?? plainPayload(payload)) });
      return true;
    } catch (error) {
      // A frame abandoned by the queue is reported as debugging information, anything else as an
      // error. Both end in false, which callers that discard the promise rely on.
      if (error instanceof KeyedSequencerAbandonedError) this.debugLog('Dropped outbound frame', error.reason);
      else console.error('Error sending message', error);
      return false;
    }
  }

  async broadcastMessage(channelIds: readonly string[], type: string, payload?: unknown): Promise<void> {
    // One failing channel doesn't affect the others, as `sendMessage` resolves to false instead of
    // rejecting. The results are discarded, so a caller who needs them must send to each channel
    // itself.
    await Promise.all(channelIds.map((channelId) => this.sendMessage(channelId, type, payload)));
  }

  /** Sets the handler of an operation. The returned function removes it, unless another one has replaced it. */
  handle(operation: string, handler: InvokeHandler): Remover {
    return this.#invocations.handle(operation, handler);
  }

  removeHandler(operation: string): void {
    this.#invocations.removeHandler(operation);
  }

  /**
   * Changes only the static type. The same object is returned, and neither operations nor
   * arguments are checked at run time.
   */
  typed<Ops extends Operations>(): TypedMessaging<Ops> {
    return this as TypedMessaging<Ops>;
  }

  /** Calls an operation of the other side. Rejects with an `InvokeError`. */
  async invoke<Result = unknown>(
    channelId: string,
    operation: string,
    args?: unknown,
    { timeout = INVOKE_TIMEOUT_MS }: InvokeOptions = {},
  ): Promise<Result> {
    const callId = generateUniversalUniqueId();
    // Registered before the request is sent, so that even an immediate answer finds its entry. The
    // call id travels as `cid` and comes back in the response.
    const answer = this.#invocations.expect(callId, operation, timeout);
    this.sendMessage(channelId, MessageType.InvokeRequest, { op: operation, args }, { cid: callId }).then((sent) => {
      // A request that didn't leave can't be answered, so its entry is withdrawn now and not left
      // to the timeout.
      if (!sent) this.#invocations.withdraw(callId);
    });
    return answer as Promise<Result>;
  }

  /** Sets the handler for all other messages (there is only one), or adds one for a type of message. */
  onMessage(handler: MessageHandler): void;
  onMessage(type: string, handler: MessageHandler): Remover;
  onMessage(typeOrHandler: string | MessageHandler, handler?: MessageHandler): Remover | undefined {
    if (typeof typeOrHandler !== 'string') {
      this.#catchAll = typeOrHandler;
      return undefined;
    }
    if (!handler) throw new Error('Handler function required for type-specific onMessage');
    // Wrapped, so that the returned function removes this registration and no other one of the same handler.
    const registered: MessageHandler = (message) => handler(message);
    this.#typeHandlers.set(typeOrHandler, [...(this.#typeHandlers.get(typeOrHandler) ?? []), registered]);
    return () => {
      // Compares with the wrapper: if one handler was added twice, each returned function takes
      // away its own registration. Calling it again changes nothing, and after `destroy` no entry
      // is put back.
      const left = this.#typeHandlers.get(typeOrHandler)?.filter((other) => other !== registered);
      if (left) this.#typeHandlers.set(typeOrHandler, left);
    };
  }

  /** Calls the handlers for a type of message. Returns how many of them succeeded. */
  dispatchByType(type: string, message: MessageEnvelope): number {
    let taken = 0;
    // An error in one handler doesn't stop the rest. With three handlers of which the second
    // throws, the other two run and the result is 2. Handlers aren't awaited.
    for (const handler of this.#typeHandlers.get(type) ?? []) {
      try {
        handler(message);
        taken += 1;
      } catch (error) {
        console.error('Error in type-specific message handler', error);
      }
    }
    return taken;
  }

  subscribe(topic: string, handler: TopicHandler): Remover {
    return this.#topics.subscribe(topic, handler);
  }

  /** Sets a gate, which decides for each channel whether it gets the topic's frames. */
  setTopicChannelGate(topic: string, gate: TopicGate): Remover {
    return this.#topics.setGate(topic, gate);
  }

  publish(topic: string, type: string, payload?: unknown, { from }: { from?: string } = {}): void {
    this.fanOutTopic({ ...bareFrame(type), topic, ...(from !== undefined && { from }), data: payload });
  }

  /**
   * Takes a finished frame, so a `from` in it is kept and that channel is left out.
   */
  republish(frame: MessageEnvelope): void {
    this.fanOutTopic(frame);
  }

  /**
   * Sends a topic's frame to this side's own handlers and to all subscribed channels, except the one that caused it.
   */
  fanOutTopic(frame: MessageEnvelope): void {
    // Only these four values are carried over. `sendMessage` builds a new header for each channel,
    // so the frame's own id and `cid` don't reach the subscribers.
    const { type, data, topic, from } = frame;
    const options = { topic, ...(from !== undefined && { from }) };
    this.#topics.fanOut(frame, (channelId) => void this.sendMessage(channelId, type, data, options));
  }

  onSubscribe(observer: SubscriptionObserver): Remover {
    return this.#topics.onSubscribe(observer);
  }

  onUnsubscribe(observer: SubscriptionObserver): Remover {
    return this.#topics.onUnsubscribe(observer);
  }

  onPublish(observer: PublishObserver): Remover {
    return this.#topics.onPublish(observer);
  }

  replaySubscriptions(callback: SubscriptionObserver): void {
    this.#topics.replay(callback);
  }

  /** Pings a channel. Further calls before the response return the same promise. */
  pingChannel(channelId: string, timeoutMs = PING_TIMEOUT_MS): Promise<true> {
    const present = this.#pings.get(channelId);
    // The first call's timeout stays in force: while a ping with 5000 ms is pending, a second call
    // with 100 ms still waits for the first.
    if (present) return present.answer;
    const ping = new Pending<true>(timeoutMs, () => {
      // Removed on timeout, so that the next call sends a new ping and doesn't get the failed
      // promise.
      this.#pings.delete(channelId);
      return new Error('Ping timeout');
    });
    this.#pings.set(channelId, ping);
    // The name serves as the payload. Both sides ignore or reject a ping frame with falsy `data`,
    // so the name must not be empty. If sending fails, the promise still waits for its timeout.
    void this.sendMessage(channelId, MessageType.Ping, this.name);
    return ping.answer;
  }

  /**
   * Resolves without waiting for the other side, whose reply arrives as a separate frame in
   * `#receive`.
   */
  async sendHandshakeRequest(channelId: string, token: string): Promise<void> {
    this.handshakes.request(channelId, token);
  }

  async sendHandshakeResponse(channelId: string): Promise<void> {
    this.handshakes.respond(channelId);
  }

  /** Called by the transport for each received frame. One that can't be handled is logged and dropped. */
  async processMessageEvent(frame: MessageEnvelope): Promise<void> {
    try {
      await this.#receive(frame);
    } catch (error) {
      // The transport's callback discards this promise, so an error that got past here would
      // become an unhandled rejection.
      if (error instanceof KeyedSequencerAbandonedError) this.debugLog('Dropped inbound frame', error.reason);
      else console.error('Error processing message event', error);
    }
  }

  /** Whether a received frame may be handled at all. */
  validateMessage(frame: MessageEnvelope): boolean {
    // Must run before the frame's id is recorded, or each frame would look like its own duplicate.
    // Only the first reason found is logged.
    const channel = this.channels.get(frame.channel);
    let lack: string | undefined;
    if (!frame.channel || !frame.id) lack = 'missing channel or id';
    else if (this.#processed.has(frame.id)) lack = 'already processed';
    else if (!channel) lack = 'missing channel';
    else if (channel.encrypted && !channel.encoder) lack = 'missing encoder';
    if (lack) this.debugLog(`Skipping message: ${lack}`, frame.channel, frame.id);
    return !lack;
  }

  /** Returns the frame with its payload in `data`, decrypted if necessary. */
  async parseMessage(frame: MessageEnvelope): Promise<MessageEnvelope> {
    // Looked up again because the channel may have been closed since validation. The error then
    // ends in the log of `processMessageEvent`.
    const channel = this.channels.get(frame.channel);
    if (!channel) throw new Error(`Received message for unknown channel: ${frame.channel}`);
    return readFrame(channel, frame);
  }

  /** Ignores tokens. Only a client requests one. */
  protected handleTokenGrant(_frame: MessageEnvelope): void {
    this.debugLog('Dropping token-grant: no token request pending here');
  }

  protected handleHandshakeRejected(frame: MessageEnvelope): void {
    console.warn(`Handshake rejected for channel "${frame.channel}": ${frame.reason}`);
  }

  protected dispatchChannelOpenedMessage(channelId: string): void {
    // This message is made locally and goes to the catch-all alone, not to the handlers for its
    // type.
    this.#catchAll?.(bareFrame(MessageType.ChannelOpened, channelId));
  }

  /** Logs debugging information. Never pass a token, a key or a payload. */
  protected debugLog(text: string, ...values: unknown[]): void {
    if (this.debug) console.debug(`🟣 MSG: [${this.name}]`, text, ...values);
  }

  async #receive(frame: MessageEnvelope): Promise<void> {
    const opening = this.#openingStep(frame);
    // Opening frames skip validation, since their channel or its encoder may not exist yet. One
    // without a channel or id, or a duplicate, gets no opening step and is therefore logged and
    // dropped here.
    if (!opening && !this.validateMessage(frame)) return;
    // Recorded before anything is awaited, so a second copy that arrives during decryption is
    // already refused. A frame that failed validation isn't recorded, so the same id can be
    // accepted later.
    this.#processed.add(frame.id);
    if (opening) return opening();

    const channelId = frame.channel as string;
    if (frame.type === MessageType.HandshakeResponse) {
      // Only a handshake that `complete` accepts is announced as an opened channel.
      if (await this.handshakes.complete(frame)) this.dispatchChannelOpenedMessage(channelId);
    } else if (frame.type === MessageType.ChannelClosing) {
      // Only reports the closing; the channel's state stays until `closeChannel` is called. This
      // bypasses the inbound queue, so it can overtake frames that are still being decrypted.
      this.#catchAll?.(bareFrame(frame.type, channelId));
    } else {
      // Decryption may overlap, but the results come out in order of arrival. `#handle` waits for
      // nothing, so a slow operation doesn't hold up the channel's next frame.
      this.#handle(channelId, await this.#inbound.run(channelId, () => this.parseMessage(frame)));
    }
  }

  /** Returns the handler for frames that may arrive before their channel is known; undefined for all others. */
  #openingStep(frame: MessageEnvelope): (() => void | Promise<void>) | undefined {
    if (!frame.channel || !frame.id || this.#processed.has(frame.id)) return undefined;
    switch (frame.type) {
      case MessageType.TokenRequest:
        // Returned and not run at once, so that `#receive` can record the id first.
        return () => this.handshakes.grantToken(frame);
      case MessageType.TokenGrant:
        return () => this.handleTokenGrant(frame);
      case MessageType.HandshakeRejected:
        return () => this.handleHandshakeRejected(frame);
      case MessageType.HandshakeRequest:
        return () => this.handshakes.accept(frame);
      default:
        return undefined;
    }
  }

  /** Called for the frames of a channel in the order in which they arrived. */
  #handle(channelId: string, message: MessageEnvelope): void {
    switch (message.type) {
      case MessageType.Ping:
        if (!message.data) return;
        void this.sendMessage(channelId, MessageType.PingResponse, this.name);
        this.#catchAll?.(message);
        return;
      case MessageType.PingResponse:
        // A response that comes after the timeout finds no entry and is dropped. The catch-all
        // sees only those that complete a pending ping.
        if (this.#settlePing(channelId, message)) this.#catchAll?.(message);
        return;
      case MessageType.InvokeRequest:
        // Not awaited, so answers may leave in another order than their requests came. The `cid`
        // pairs them up.
        void this.#answer(channelId, message);
        return;
      case MessageType.InvokeResponse:
        this.#settleInvocation(message);
        return;
      case MessageType.Subscribe:
        this.#topics.addChannel(topicIn(message), channelId);
        return;
      case MessageType.Unsubscribe:
        this.#topics.removeChannel(topicIn(message), channelId);
        return;
      default:
        // Any `from` set by the sender is replaced by the channel on which the frame arrived, so a
        // publisher doesn't get its own frame back. The catch-all below gets the message
        // unchanged.
        if (message.topic) this.fanOutTopic({ ...message, from: channelId });
        this.#catchAll?.(message);
        // Frames with a topic don't reach the type handlers. Neither does a message for which the
        // catch-all throws.
        if (!message.topic) this.dispatchByType(message.type, message);
    }
  }

  async #answer(channelId: string, message: MessageEnvelope): Promise<void> {
    const { op, args } = (message.data ?? {}) as { op?: string; args?: unknown };
    // An invalid request gets no answer, so its caller waits until the timeout.
    if (!op) return console.error('Invalid invoke request: missing data.op');
    if (!message.cid) return console.error('Invalid invoke request: missing cid');
    const meta = {
      channelId,
      widgetInstanceId: channelId,
      message,
      messageId: message.id,
      timestamp: Date.now(),
    };
    const answer = await this.#invocations.run(op, args, meta, this.debug);
    // Returns the caller's own `cid`, the key under which `invoke` registered the call.
    await this.sendMessage(channelId, MessageType.InvokeResponse, answer, { cid: message.cid });
  }

  #settleInvocation({ cid, data }: MessageEnvelope): void {
    if (!cid) console.error('Invalid invoke response: missing cid');
    else if (!this.#invocations.settle(cid, (data ?? {}) as InvokeAnswer)) {
      this.debugLog('Received response for unknown cid (dropped)', cid);
    }
  }

  /** Completes a ping. Returns whether one was pending and the response is valid. */
  #settlePing(channelId: string, { data }: MessageEnvelope): boolean {
    const ping = this.#pings.get(channelId);
    // Removed even if the response is invalid, so that the next call starts a new ping.
    this.#pings.delete(channelId);
    if (data) ping?.succeed(true);
    else ping?.fail(new Error('Invalid ping response'));
    return ping !== undefined && Boolean(data);
  }

  #sequencer(complaint: string): KeyedSequencer {
    return new KeyedSequencer({
      onStall: ({ key, depth }) => console.error(complaint, this.name, key, depth),
    });
  }
}

function topicIn(message: MessageEnvelope): string | undefined {
  // Missing or null `data` gives undefined instead of an error.
  return (message.data as { topic?: string } | null | undefined)?.topic;
}
