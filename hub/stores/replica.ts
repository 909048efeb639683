import type { StorePatch } from './patches.ts';
import { SyncStore } from './sync-store.ts';

/**
 * A copy of a state in the hub. All copies become equal, because the hub decides on the order of changes: own changes
 * that it hasn't confirmed come after everything that arrives meanwhile, so they are applied again on top of that.
 */
export class Replica<State extends object> {
  readonly store: SyncStore<State>;
  /** Patches that arrived before the first snapshot; undefined once that has been applied. */
  #early: StorePatch[] | undefined = [];
  /** Own changes that aren't sent yet, one for each path. */
  #unsent: readonly StorePatch[] = [];
  /** Own changes that are sent but not confirmed, by message. */
  #unconfirmed: (readonly StorePatch[])[] = [];

  constructor(initialState?: State) {
    this.store = new SyncStore<State>(initialState);
  }

  /** Starts to collect own changes for `takeChanges`, and calls `changed` for each. */
  keepChanges(changed: () => void): void {
    this.store.subscribeSyncs((patches) => {
      this.#unsent = patches.reduce(
        (kept, patch) => [...kept.filter(({ path }) => !samePlace(path, patch.path)), patch],
        this.#unsent,
      );
      changed();
    });
  }

  /** Returns the changes to send next. `confirmed` tells whether the hub will confirm them. */
  takeChanges({ confirmed }: { confirmed: boolean }): readonly StorePatch[] {
    const changes = this.#unsent;
    this.#unsent = [];
    if (confirmed && changes.length > 0) this.#unconfirmed.push(changes);
    return changes;
  }

  /** To be called when the hub has confirmed the oldest message of own changes. */
  confirmChanges(): void {
    this.#unconfirmed.shift();
  }

  /** Applies the requested snapshot of the hub's state. If there is none, the copy continues with its own state. */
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
