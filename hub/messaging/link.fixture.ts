import { onTestFinished } from 'vitest';
import {
  type ClientOptions,
  type MessageEnvelope,
  MessageTransportDirect,
  MessagingClient,
  type MessagingOptions,
  MessagingService,
  WebCryptoAdapter,
} from '#hub';

/** One adapter for all tests of a file, so that its spare key pair isn't created for nothing. */
export const cryptoAdapter = new WebCryptoAdapter();

/** Creates a hub and the client of one of its channels, connected in this process. */
export function createLink(hubOptions: Partial<MessagingOptions> = {}, clientOptions: Partial<ClientOptions> = {}) {
  const [hubSide, clientSide] = MessageTransportDirect.createPair();
  const hub = new MessagingService({ transport: hubSide, cryptoAdapter, name: 'hub', ...hubOptions });
  const client = new MessagingClient({ transport: clientSide, cryptoAdapter, name: 'page', ...clientOptions });
  onTestFinished(() => {
    client.destroy();
    hub.destroy();
  });
  return { hub, client, hubSide, clientSide };
}

export async function connect(hubOptions?: Partial<MessagingOptions>, clientOptions?: Partial<ClientOptions>) {
  const link = createLink(hubOptions, clientOptions);
  await link.hub.initialize();
  const remoteToken = await (await link.hub.openChannel('dice-1')).remoteToken;
  await link.client.initialize(undefined, remoteToken);
  return { ...link, remoteToken };
}

/** Each encryption or decryption is faster than the one before. */
export class HastyCrypto extends WebCryptoAdapter {
  #delay = 40;

  override async encrypt(...args: Parameters<WebCryptoAdapter['encrypt']>) {
    await this.#pause();
    return super.encrypt(...args);
  }

  override async decrypt(...args: Parameters<WebCryptoAdapter['decrypt']>) {
    await this.#pause();
    return super.decrypt(...args);
  }

  #pause(): Promise<void> {
    this.#delay = Math.max(0, this.#delay - 8);
    const delay = this.#delay;
    return new Promise((resolve) => setTimeout(resolve, delay));
  }
}

let frames = 0;

export function frame(type: string, fields: Partial<MessageEnvelope> = {}): MessageEnvelope {
  frames += 1;
  return { v: 1, id: `frame-${frames}`, ts: 0, type, channel: 'dice-1', ...fields };
}
