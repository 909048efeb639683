import type { PresenterState, SyncStore } from '#hub';

/** What the presenter's APIs share: the copy of the hub's state, and the function that sends commands. */
export interface PresenterPort {
  readonly state: SyncStore<PresenterState>;
  invoke<Result = unknown>(command: string, args: object): Promise<Result>;
}
