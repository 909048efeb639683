import { type FromRoom, type RoomClient, RoomPermission, type SentStep } from '#common';

/** A member's connection. */
export interface MemberConnection {
  send(message: FromRoom): void;
  /**
   * Sends messages one by one, each when the previous one has left the socket. Messages of `send` can overtake them.
   */
  sendSlowly(messages: Iterable<FromRoom>): void;
  close(): void;
}

export interface Member extends MemberConnection {
  client: RoomClient;
  readonly author: string;
  isDeputy: boolean;
  /** The steps of her board that the room has from her (`StepLog.missing`). */
  brought: Map<string, number>;
  hasBroughtInvalidSteps: boolean;
  /** The part of the whole board that she has sent so far. */
  whole: SentStep[];
}

export function mayDraw({ client }: Member): boolean {
  return client.permission !== RoomPermission.View;
}
