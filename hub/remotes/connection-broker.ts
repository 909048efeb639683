import type { Dial, PeerListener } from './peer-connection.ts';

export interface BrokeredHosting {
  listen(): Promise<PeerListener>;
  /** What joiners type; the broker makes it. */
  code: string;
  endpoint?: string;
  /** Called when the hosting ends and the host won't come back. */
  close?(): void | Promise<void>;
  mayReclaim?(): boolean;
}

export interface JoinTarget {
  code: string;
  endpoint?: string;
}

/** Brings hubs together that can't reach each other by address. */
export interface ConnectionBroker {
  host?(host: { hubId: string }): Promise<BrokeredHosting>;
  join?(target: JoinTarget, joiner: { hubId: string }): Promise<Dial>;
  /** A hint that a join may follow. */
  prefetchJoin?(target: JoinTarget): void | Promise<void>;
}
