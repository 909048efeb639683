import type { Remover } from '#common';
import type { MessageHandler, MessagingService } from '../messaging/index.ts';

const PING_TIMEOUT = 500;

/** The hub's messages to and from widgets. */
export class HubMessaging {
  readonly service: MessagingService;
  #catchAll: MessageHandler | undefined;

  constructor(service: MessagingService) {
    this.service = service;
  }

  sendToWidget(channelId: string, type: string, data?: unknown): Promise<boolean> {
    return this.service.sendMessage(channelId, type, data);
  }

  ping(channelId: string): Promise<boolean> {
    return this.service.pingChannel(channelId, PING_TIMEOUT);
  }

  /** Sets the callback for all messages (there is only one), or adds one for a type of message. */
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

  async initialize(): Promise<void> {
    await this.service.initialize((message) => this.#catchAll?.(message));
  }

  destroy(): void {
    this.service.destroy();
  }
}
