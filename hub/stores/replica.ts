import type { StorePatch } from './patches.ts';
import { SyncStore } from './sync-store.ts';

/**
 * A copy of a state that the hub keeps. All copies end equal, because the hub's order decides: an own change that it has
 * not confirmed comes after whatever else arrives meanwhile, and so it is applied again over that.
 */
export class Replica<State extends object> {
  readonly store: SyncStore<State>;
  /** What came before the snapshot that it belongs on; nothing once that has been applied. */
  #early: StorePatch[] | undefined = [];
  /** Own changes that are still to be sent, one for each place in the state. */
  #unsent: readonly StorePatch[] = [];
  /** Own changes on their way, by message. */
  #unconfirmed: (readonly StorePatch[])[] = [];

  constructor(initialState?: State) {
    this.store = new SyncStore<State>(initialState);
  }

  /** From now on own changes are kept until they are taken, and `changed` hears of each. */
  keepChanges(changed: () => void): void {
    this.store.subscribeSyncs((patches) => {
      this.#unsent = patches.reduce(
        (kept, patch) => [...kept.filter(({ path }) => !samePlace(path, patch.path)), patch],
        this.#unsent,
      );
      changed();
    });
  }

  /** What is to be sent next. A hub that confirms nothing has no order to wait for. */
  takeChanges({ confirmed }: { confirmed: boolean }): readonly StorePatch[] {
    const changes = this.#unsent;
    this.#unsent = [];
    if (confirmed && changes.length > 0) this.#unconfirmed.push(changes);
    return changes;
  }

  /** The oldest message of own changes has its place in the hub's order. */
  confirmChanges(): void {
    this.#unconfirmed.shift();
  }

  /** The hub's state as it was asked for; without one the copy goes on from what it has. */
  takeSnapshot(state: Partial<State> | undefined): void {
    const early = state ? this.#early : undefined;
    this.#early = undefined;
    if (state) this.store.resetState(state);
    this.receive(early ?? []);
  }

  receive(patches: readonly StorePatch[]): void {
    if (this.#early) this.#early.push(...patches);
    else this.store.synchronizeState([...patches, ...this.#unconfirmed.flat(), ...this.#unsent]);
  }
}

function samePlace(path: StorePatch['path'], other: StorePatch['path']): boolean {
  return path.length === other.length && path.every((step, depth) => step === other[depth]);
}
