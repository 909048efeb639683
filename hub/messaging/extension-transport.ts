/*
 * Carries one channel's frames over a port of the extension runtime, converting byte fields to
 * text on the way out and back to bytes on the way in. The order of calls matters: registerPeer()
 * supplies the id that becomes part of the port's name, initialize() opens the port, and only then
 * can send() work. The port field is the shared state: destroy() and a disconnection both clear
 * it, after which send() throws until initialize() runs again.
 */
import { fromBase64, toBase64 } from '#common';
import type { Bytes, MessageEnvelope } from '../protocol/index.ts';
import { pageOrigin } from '../util/origins.ts';
import { type HostPage, hostPage } from './host-page.ts';
import type { FrameHandler, MessageTransport } from './transport.ts';

interface PortEvent<Args extends unknown[]> {
  addListener(listener: (...args: Args) => void): void;
  removeListener(listener: (...args: Args) => void): void;
}

export interface ExtensionPort {
  readonly onMessage: PortEvent<[record: WireFrame]>;
  readonly onDisconnect: PortEvent<[]>;
  postMessage(record: WireFrame): void;
  disconnect(): void;
}

export interface ExtensionRuntime {
  connect(options: { name: string }): ExtensionPort;
}

/** A frame as ports transfer it: they only support texts and numbers, so bytes are encoded as Base64. */
type WireFrame = Omit<MessageEnvelope, ByteField> & Partial<Record<ByteField, string | Bytes>>;
type ByteField = (typeof BYTE_FIELDS)[number];
/**
 * Both the ByteField type and the two conversion loops follow this list, so a new byte field only
 * has to be added here.
 */
const BYTE_FIELDS = ['initVector', 'secureData', 'publicKey'] as const;

/** One named port of the browser's extension runtime, for one channel. */
export class MessageTransportChromeExtension implements MessageTransport {
  readonly type = 'chrome-extension';
  readonly #prefix: string;
  readonly #runtime: ExtensionRuntime | undefined;
  #channelId: string | undefined;
  #port: ExtensionPort | undefined;
  #handler: FrameHandler | undefined;
  #disconnected: (() => void) | undefined;

  constructor({
    portPrefix = 'widget',
    runtime = hostPage<HostPage & { chrome?: { runtime?: ExtensionRuntime } }>().chrome?.runtime,
  }: { portPrefix?: string; runtime?: ExtensionRuntime } = {}) {
    this.#prefix = portPrefix;
    this.#runtime = runtime;
  }

  async initialize(): Promise<void> {
    if (!this.#runtime?.connect) throw new Error('Chrome extension messaging is not available');
    if (!this.#channelId) {
      throw new Error('MessageTransportChromeExtension: registerPeer(channelId) must run before initialize()');
    }
    // With the default prefix and channel "abc", the name is "widget:abc". The id is read only
    // here, so registering another one later doesn't affect an open port.
    this.#port = this.#runtime.connect({ name: `${this.#prefix}:${this.#channelId}` });
    this.#port.onMessage.addListener(this.#receive);
    this.#port.onDisconnect.addListener(this.#leave);
  }

  destroy(): void {
    const port = this.#port;
    this.#port = undefined;
    // Listeners go before the port is closed, so that closing it here can't reach the handler
    // given to onDisconnect().
    port?.onMessage.removeListener(this.#receive);
    port?.onDisconnect.removeListener(this.#leave);
    try {
      port?.disconnect();
    } catch {
      // The port is closed already.
    }
  }

  send(_channelId: string, frame: MessageEnvelope): void {
    if (!this.#port) throw new Error('Chrome extension messaging is not available');
    this.#port.postMessage(toWire(frame));
  }

  onMessage(handler: FrameHandler): void {
    this.#handler = handler;
  }

  onDisconnect(handler: () => void): void {
    this.#disconnected = handler;
  }

  getPeerOrigin(): string {
    return pageOrigin() ?? '*';
  }

  registerPeer(channelId: string): void {
    this.#channelId = channelId;
  }

  unregisterPeer(): void {
    this.#channelId = undefined;
  }

  /**
   * An arrow function in a field keeps its `this` when the port calls it, and is the same function
   * object for addListener() and removeListener().
   */
  readonly #receive = (record: WireFrame): void => {
    if (!record?.id || !record.channel) return;
    this.#handler?.({ ...fromWire(record), origin: record.origin ?? this.getPeerOrigin(), source: this.#port });
  };

  readonly #leave = (): void => {
    this.#port = undefined;
    this.#disconnected?.();
  };
}

function toWire(frame: MessageEnvelope): WireFrame {
  const record: WireFrame = { ...frame };
  // The source describes the sender only within one process; the receiving side sets its own port
  // instead.
  delete record.source;
  for (const field of BYTE_FIELDS) {
    const bytes = frame[field];
    // Bytes 1, 2, 3 become "AQID". An empty array is still an object, so it is encoded too, while
    // an absent field stays absent.
    if (bytes) record[field] = toBase64(new Uint8Array(bytes));
  }
  return record;
}

function fromWire(record: WireFrame): MessageEnvelope {
  const frame = { ...record };
  for (const field of BYTE_FIELDS) {
    const text = record[field];
    // Tests the type and not the truth value, so that an empty text also becomes bytes. A value
    // that isn't text passes unchanged.
    if (typeof text === 'string') frame[field] = fromBase64(text);
  }
  return frame as MessageEnvelope;
}
