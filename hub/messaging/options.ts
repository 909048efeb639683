import type { CryptoAdapter, MessageEnvelope } from '../protocol/index.ts';
import type { MessageTransport } from './transport.ts';

export interface MessagingOptions {
  transport?: MessageTransport;
  /** The type of transport to create if none is given. */
  transportType?: string;
  cryptoAdapter: CryptoAdapter;
  /** The name in this side's ping responses and log lines. */
  name?: string;
  debug?: boolean;
  /** The default for channels that are opened without this option. */
  encryptMessages?: boolean;
}

export type MessageHandler = (message: MessageEnvelope) => void;

export interface ChannelOptions {
  encrypted?: boolean;
  capabilities?: readonly string[];
}

export interface OpenedChannel {
  channelId: string;
  localDomain: string;
  remoteDomain: string;
  /**
   * The token for the channel's peer. It is valid for a minute from when this property is read, because signing may
   * have to wait for keys.
   */
  readonly remoteToken: Promise<string>;
}

export interface SendOptions {
  id?: string;
  topic?: string;
  cid?: string;
  from?: string;
}

export interface InvokeOptions {
  timeout?: number;
}

/** The operations of one side by name, with their arguments and results. */
// biome-ignore lint/suspicious/noExplicitAny: any handler fits, whatever arguments it takes
export type Operations = Record<string, (args: any) => unknown>;

/** A messaging service with types for the operations of its peers. */
export interface TypedMessaging<Ops extends Operations> {
  invoke<Name extends keyof Ops & string>(
    channelId: string,
    operation: Name,
    args: Parameters<Ops[Name]>[0],
    options?: InvokeOptions,
  ): Promise<Awaited<ReturnType<Ops[Name]>>>;
}
