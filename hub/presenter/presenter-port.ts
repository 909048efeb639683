import type { PresenterState, SyncStore } from '#hub';

/** What the presenter's small APIs share: the mirror of the hub's state, and the way to its commands. */
export interface PresenterPort {
  readonly state: SyncStore<PresenterState>;
  invoke<Result = unknown>(command: string, args: object): Promise<Result>;
}
