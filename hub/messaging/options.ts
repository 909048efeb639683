import type { CryptoAdapter, MessageEnvelope } from '../protocol/index.ts';
import type { MessageTransport } from './transport.ts';

export interface MessagingOptions {
  transport?: MessageTransport;
  /** Names a transport to make; used only when none is given. */
  transportType?: string;
  cryptoAdapter: CryptoAdapter;
  /** What this side answers to pings, and what its log lines carry. */
  name?: string;
  debug?: boolean;
  /** For channels that are opened without saying so themselves. */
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
  /** Lets the channel's peer in, for a minute from when it's read: signing may have to wait for keys. */
  readonly remoteToken: Promise<string>;
}

export interface SendOptions {
  id?: string;
  topic?: string;
  cid?: string;
  from?: string;
}

export interface InvokeOptions {
  /** In milliseconds. */
  timeout?: number;
}

/** The operations of one side by name: what each takes and answers. */
// biome-ignore lint/suspicious/noExplicitAny: any handler fits, whatever arguments it takes
export type Operations = Record<string, (args: any) => unknown>;

/** A messaging service seen through the operations that its peers offer. */
export interface TypedMessaging<Ops extends Operations> {
  invoke<Name extends keyof Ops & string>(
    channelId: string,
    operation: Name,
    args: Parameters<Ops[Name]>[0],
    options?: InvokeOptions,
  ): Promise<Awaited<ReturnType<Ops[Name]>>>;
}
