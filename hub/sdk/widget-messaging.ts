import type { Remover } from '#common';
import {
  type InvokeOptions,
  type MessageHandler,
  type MessageTransport,
  MessagingClient,
  WebCryptoAdapter,
} from '#hub';
import { PluginTimeouts } from './plugin-timeouts.ts';

export interface WidgetMessagingOptions {
  name?: string;
  debug?: boolean;
  /** Without a token and a transport, the client finds the connection to the hub itself. */
  token?: string;
  transport?: MessageTransport;
}

/** The widget's connection to the hub. */
export class WidgetMessaging {
  readonly service: MessagingClient;
  readonly #token: string | undefined;
  readonly #waiters = new Set<() => void>();
  #catchAll: MessageHandler | undefined;

  constructor({ token, name, debug, transport }: WidgetMessagingOptions) {
    this.service = new MessagingClient({ cryptoAdapter: new WebCryptoAdapter(), name, debug, transport });
    this.#token = token;
  }

  get channelOpen(): boolean {
    return this.service.hubChannelOpen();
  }

  send(type: string, data?: unknown): Promise<boolean> {
    return this.service.sendMessageToHub(type, data);
  }

  /** The same as `send`, because a widget has only one channel. */
  broadcast(type: string, data?: unknown): Promise<boolean> {
    return this.send(type, data);
  }

  ping(): Promise<boolean> {
    return this.service.pingHub();
  }

  invoke<Result = unknown>(operation: string, args?: unknown, options?: InvokeOptions): Promise<Result> {
    return this.service.invokeHub<Result>(operation, args, options);
  }

  /** Sets the callback for messages that the SDK doesn't handle itself, or adds one for a type of message. */
  onMessage(callback: MessageHandler): void;
  onMessage(type: string, callback: MessageHandler): Remover;
  onMessage(typeOrCallback: string | MessageHandler, callback?: MessageHandler): Remover | undefined {
    if (typeof typeOrCallback !== 'string') {
      this.#catchAll = typeOrCallback;
      return undefined;
    }
    if (!callback) throw new Error('onMessage(type, callback) requires a callback');
    return this.service.onMessage(typeOrCallback, callback);
  }

  /** Passes a message to the callback for all other messages. */
  passOn: MessageHandler = (message) => this.#catchAll?.(message);

  async waitForChannel({ timeout = PluginTimeouts.CHANNEL_READY as number } = {}): Promise<void> {
    if (this.channelOpen) return;
    await new Promise<void>((resolve, reject) => {
      const open = () => {
        clearTimeout(timer);
        resolve();
      };
      const timer = setTimeout(() => {
        this.#waiters.delete(open);
        reject(new Error(`Hub channel did not open within ${timeout}ms`));
      }, timeout);
      this.#waiters.add(open);
    });
  }

  /** To be called when the channel has opened. Resolves all calls of `waitForChannel`. */
  channelOpened(): void {
    for (const wake of this.#waiters) wake();
    this.#waiters.clear();
  }

  async initialize(handler: MessageHandler): Promise<void> {
    await this.service.initialize(handler, this.#token);
  }

  destroy(): void {
    this.service.destroy();
  }
}
