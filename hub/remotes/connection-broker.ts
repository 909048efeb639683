import type { Dial, PeerListener } from './peer-connection.ts';

export interface BrokeredHosting {
  listen(): Promise<PeerListener>;
  /** The code that users type to join. The broker creates it. */
  code: string;
  endpoint?: string;
  /** Called when the session has ended and the host won't return. */
  close?(): void | Promise<void>;
  mayReclaim?(): boolean;
}

export interface JoinTarget {
  code: string;
  endpoint?: string;
}

/** Connects hubs that can't reach each other by address. */
export interface ConnectionBroker {
  host?(host: { hubId: string }): Promise<BrokeredHosting>;
  join?(target: JoinTarget, joiner: { hubId: string }): Promise<Dial>;
  /** A hint that `join` may be called soon. */
  prefetchJoin?(target: JoinTarget): void | Promise<void>;
}
