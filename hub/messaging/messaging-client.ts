import { Emitter, pause, type Remover } from '#common';
import { ChannelJwt, type ChannelTokenClaims, type MessageEnvelope, MessageType } from '../protocol/index.ts';
import { localDomain } from '../util/index.ts';
import { type Bootstrap, hasBootstrap, persistChannelContext, resolveBootstrap } from './bootstrap.ts';
import { createMessageTransport } from './create-transport.ts';
import { type HostPage, hostPage } from './host-page.ts';
import { MessagingService } from './messaging-service.ts';
import type { InvokeOptions, MessageHandler, MessagingOptions } from './options.ts';
import { Pending } from './pending.ts';
import type { TopicHandler } from './topics.ts';

/** The timing of connection attempts. */
export interface ConnectPolicy {
  /** No further attempt starts later than this. */
  overallTimeoutMs: number;
  /** Timeout of a token request, and of a handshake. */
  stepTimeoutMs: number;
  /** The delay after the first failed attempt. It doubles each time. */
  baseDelayMs: number;
  maxDelayMs: number;
}

const CONNECT_POLICY: ConnectPolicy = {
  overallTimeoutMs: 30_000,
  stepTimeoutMs: 2500,
  baseDelayMs: 250,
  maxDelayMs: 4000,
};

export class ChannelConnectError extends Error {
  override readonly name = 'ChannelConnectError';
  /** The hub's reason, if it refused the connection. */
  readonly reason: string | undefined;

  constructor(message: string, reason?: string) {
    super(message);
    this.reason = reason;
  }
}

export type ConnectionState = 'connecting' | 'connected' | 'failed';

/** The hub's operations, bound to the client's channel. */
export interface TypedHub {
  invoke<Result = unknown>(operation: string, args?: unknown, options?: InvokeOptions): Promise<Result>;
}

export interface ClientOptions extends MessagingOptions {
  connectPolicy?: Partial<ConnectPolicy>;
  /** The window of the client's page. */
  page?: HostPage;
}

/**
 * The peer's side of one hub channel: finds the channel, connects with several attempts, and renews the page's
 * subscriptions.
 */
export class MessagingClient extends MessagingService {
  readonly #page: HostPage;
  readonly #policy: ConnectPolicy;
  /** How many local subscribers each topic has. The hub is only told of the first and the last one. */
  readonly #subscribers = new Map<string, number>();
  readonly #events = new Emitter<{ state: [state: ConnectionState] }>();
  #channelId: string | undefined;
  #capabilities: readonly string[] | undefined;
  #connectionState: ConnectionState = 'connecting';
  #tokenRequest: Pending<string> | undefined;
  #handshake: Pending<void> | undefined;
  #destroyed = false;

  constructor({ connectPolicy, page = hostPage(), ...options }: ClientOptions) {
    super(options);
    this.#page = page;
    this.#policy = { ...CONNECT_POLICY, ...connectPolicy };
  }

  /** Whether the page has the information to reach a hub. */
  static hasToken(page: HostPage = hostPage()): boolean {
    return hasBootstrap(page);
  }

  static isTokenLocallyExpired(token: string): boolean {
    try {
      return ChannelJwt.isTokenExpired(token);
    } catch {
      return true;
    }
  }

  get channelId(): string | undefined {
    return this.#channelId;
  }

  /** The channel's capabilities, according to its token. */
  get capabilities(): readonly string[] | undefined {
    return this.#capabilities;
  }

  get connectionState(): ConnectionState {
    return this.#connectionState;
  }

  onConnectionStateChange(observer: (state: ConnectionState) => void): Remover {
    return this.#events.on('state', observer);
  }

  /** Connects, which must be done only once, and returns the channel id. */
  override async initialize(
    handler?: MessageHandler,
    given?: string | { token?: string; channelId?: string },
  ): Promise<string> {
    const bootstrap = resolveBootstrap(this.#page, given);
    const { channelId, token, hostDomain, transportType } = bootstrap;
    if (token) this.#retainCapabilities(ChannelJwt.readToken(token));
    if (!this.transport) {
      if (!transportType) throw new Error('No token found to initialize client');
      this.transport = createMessageTransport(transportType);
    }
    this.#channelId = channelId;
    const resolveWindow = () => this.#page.parent;
    this.registerPeer(channelId, { origin: hostDomain ?? localDomain(), resolveWindow });
    await this.initializeTransport(handler);
    return this.#runConnectLoop(bootstrap);
  }

  hubChannelOpen(): boolean {
    return this.channels.get(this.#channelId)?.opened ?? false;
  }

  async sendMessageToHub(type: string, payload?: unknown): Promise<boolean> {
    return this.sendMessage(this.#channelId ?? '', type, payload);
  }

  /** Subscribes to a topic. If the channel isn't open yet, the hub is told when it opens. */
  override subscribe(topic: string, handler: TopicHandler): Remover {
    const removeHandler = super.subscribe(topic, handler);
    const before = this.#subscribers.get(topic) ?? 0;
    this.#subscribers.set(topic, before + 1);
    if (before === 0) this.#tellHub(MessageType.Subscribe, topic);

    let removed = false;
    return () => {
      if (removed) return;
      removed = true;
      removeHandler();
      const left = (this.#subscribers.get(topic) ?? 1) - 1;
      if (left > 0) {
        this.#subscribers.set(topic, left);
      } else {
        this.#subscribers.delete(topic);
        this.#tellHub(MessageType.Unsubscribe, topic);
      }
    };
  }

  /**
   * Sends a message to the hub, which passes it to all other subscribers. Returns whether it was given to the
   * transport.
   */
  override publish(topic: string, type: string, payload?: unknown): Promise<boolean> {
    return this.sendMessage(this.#channelId ?? '', type, payload, { topic });
  }

  pingHub(): Promise<true> {
    return this.pingChannel(this.#channelId ?? '');
  }

  async invokeHub<Result = unknown>(operation: string, args?: unknown, options?: InvokeOptions): Promise<Result> {
    if (!this.#channelId) throw new Error('Channel not initialized');
    return this.invoke<Result>(this.#channelId, operation, args, options);
  }

  typedHub(): TypedHub {
    return { invoke: (operation, args, options) => this.invokeHub(operation, args, options) };
  }

  override destroy(): void {
    this.#destroyed = true;
    const destroyed = new ChannelConnectError('Service destroyed');
    this.#tokenRequest?.fail(destroyed);
    this.#handshake?.fail(destroyed);
    this.#tokenRequest = undefined;
    this.#handshake = undefined;
    this.#events.removeAllListeners();
    super.destroy();
  }

  protected override handleTokenGrant(frame: MessageEnvelope): void {
    const request = this.#tokenRequest;
    if (request && frame.token && frame.channel === this.#channelId) {
      this.#tokenRequest = undefined;
      request.succeed(frame.token);
    } else {
      super.handleTokenGrant(frame);
    }
  }

  protected override handleHandshakeRejected(frame: MessageEnvelope): void {
    const step = this.#tokenRequest ?? this.#handshake;
    const { channel, reason } = frame;
    // Several clients of one page may share its bridge, and then get each other's refusals too.
    if (step && channel === this.#channelId) {
      this.#tokenRequest = undefined;
      this.#handshake = undefined;
      step.fail(new ChannelConnectError(`Handshake rejected for channel "${channel}": ${reason}`, reason));
    } else {
      super.handleHandshakeRejected(frame);
    }
  }

  protected override dispatchChannelOpenedMessage(channelId: string): void {
    this.#handshake?.succeed();
    this.#handshake = undefined;
    // Subscribe again: the hub may have lost the page's subscriptions, and doesn't know those made while the channel
    // was closed.
    for (const topic of this.#subscribers.keys()) this.#tellHub(MessageType.Subscribe, topic);
    super.dispatchChannelOpenedMessage(channelId);
  }

  async #runConnectLoop({ channelId, token: given }: Bootstrap): Promise<string> {
    const { overallTimeoutMs, baseDelayMs, maxDelayMs } = this.#policy;
    const deadline = Date.now() + overallTimeoutMs;
    let token = given;
    let failure: unknown;
    this.#setConnectionState('connecting');
    for (let attempt = 0; !this.#destroyed; attempt += 1) {
      try {
        if (!token || MessagingClient.isTokenLocallyExpired(token)) token = await this.#requestFreshToken(channelId);
        await this.#ensureClientChannel(channelId, token);
        if (this.#destroyed) throw new ChannelConnectError('Service destroyed');
        await this.#performHandshake(channelId, token);
        this.#setConnectionState('connected');
        return channelId;
      } catch (error) {
        failure = error;
        if (isRefusedToken(error)) token = undefined;
      }
      const wait = Math.min(baseDelayMs * 2 ** attempt, maxDelayMs);
      if (this.#destroyed || Date.now() + wait >= deadline) break;
      this.debugLog('connect attempt failed; retrying', channelId, attempt, failure);
      await pause(wait);
    }
    this.#setConnectionState('failed');
    const reason = failure instanceof ChannelConnectError ? failure.reason : undefined;
    const cause = (failure as Error | undefined)?.message || 'timed out';
    throw new ChannelConnectError(`Failed to connect channel "${channelId}": ${cause}`, reason);
  }

  #requestFreshToken(channelId: string): Promise<string> {
    this.#tokenRequest = new Pending(this.#policy.stepTimeoutMs, () => {
      this.#tokenRequest = undefined;
      return new ChannelConnectError('Token request timed out');
    });
    const { answer } = this.#tokenRequest;
    this.handshakes.send(channelId, MessageType.TokenRequest);
    return answer;
  }

  /** Creates the client's end of the channel, once for all attempts. */
  async #ensureClientChannel(channelId: string, token: string): Promise<void> {
    if (this.channels.get(channelId)) return;
    const claims = ChannelJwt.readToken(token);
    persistChannelContext(this.#page, claims);
    this.#retainCapabilities(claims);
    await this.channels.join(channelId, claims.encrypted !== false);
  }

  #performHandshake(channelId: string, token: string): Promise<void> {
    this.#handshake = new Pending(this.#policy.stepTimeoutMs, () => {
      this.#handshake = undefined;
      return new ChannelConnectError('Handshake timed out');
    });
    const { answer } = this.#handshake;
    this.handshakes.request(channelId, token);
    return answer;
  }

  #retainCapabilities({ capabilities }: ChannelTokenClaims): void {
    const texts = Array.isArray(capabilities) && capabilities.every((capability) => typeof capability === 'string');
    this.#capabilities = texts ? capabilities : undefined;
  }

  #tellHub(type: typeof MessageType.Subscribe | typeof MessageType.Unsubscribe, topic: string): void {
    if (this.#channelId && this.hubChannelOpen()) void this.sendMessage(this.#channelId, type, { topic });
  }

  #setConnectionState(state: ConnectionState): void {
    if (state === this.#connectionState) return;
    this.#connectionState = state;
    this.#events.emit('state', state);
  }
}

/** Whether the hub refused the token itself, so that it can't be used again. */
function isRefusedToken(error: unknown): boolean {
  const reason = error instanceof ChannelConnectError ? error.reason : undefined;
  return reason === 'token-expired' || reason === 'token-invalid';
}
