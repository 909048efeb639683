import type { Remover } from '#common';
import type { StorePatch } from './patches.ts';
import { SyncStore, type SyncSubscriber } from './sync-store.ts';

export interface StoreSource<State> {
  getSnapshot(): State;
  subscribePatches(listener: SyncSubscriber): Remover;
  dispose(): void;
}

export interface StoreProjectorOptions<State> {
  source: StoreSource<State>;
  publish(patches: readonly StorePatch[], origin: string | undefined): unknown;
  /** Runs a task later; by default in the next microtask. */
  schedule?: (task: () => void) => void;
}

/** Publishes the changes of a source. Synchronous changes with the same origin are sent together. */
export class StoreProjector<State> {
  readonly #options: StoreProjectorOptions<State>;
  readonly #unsubscribe: Remover;
  #origin: string | undefined;
  #pending: { patches: StorePatch[]; origin: string | undefined } | undefined;
  #queued = false;
  #disposed = false;

  constructor(options: StoreProjectorOptions<State>) {
    this.#options = options;
    this.#unsubscribe = options.source.subscribePatches((patches) => this.#collect(patches));
  }

  getSnapshot(): State {
    return this.#options.source.getSnapshot();
  }

  /** Runs an action whose changes are sent separately, marked with their origin. */
  withOrigin<Result>(origin: string, action: () => Result): Result {
    const previous = this.#origin;
    this.#origin = origin;
    try {
      return action();
    } finally {
      this.#origin = previous;
    }
  }

  flush(): void {
    const batch = this.#pending;
    if (!batch || this.#disposed) return;
    this.#pending = undefined;
    const failed = (error: unknown) => console.error('StoreProjector: publish failed', error);
    try {
      Promise.resolve(this.#options.publish(batch.patches, batch.origin)).catch(failed);
    } catch (error) {
      failed(error);
    }
  }

  dispose(): void {
    if (this.#disposed) return;
    this.#disposed = true;
    this.#unsubscribe();
    this.#pending = undefined;
    this.#options.source.dispose();
  }

  #collect(patches: readonly StorePatch[]): void {
    if (patches.length === 0 || this.#disposed) return;
    if (this.#pending && this.#pending.origin !== this.#origin) this.flush();
    this.#pending ??= { patches: [], origin: this.#origin };
    this.#pending.patches.push(...patches);
    if (this.#queued) return;
    this.#queued = true;
    (this.#options.schedule ?? queueMicrotask)(() => {
      this.#queued = false;
      this.flush();
    });
  }
}

/**
 * Creates a source for a state that is always replaced, never changed in place. The result of `read` isn't copied, so
 * parts that are the same object needn't be compared.
 */
export function createStoreSource<State extends object>({
  read,
  subscribe,
}: {
  read(): State;
  subscribe(changed: () => void): Remover;
}): StoreSource<State> {
  const mirror = new SyncStore<State>(read());
  return {
    getSnapshot: () => mirror.getState(),
    subscribePatches: (listener) => {
      const stopListening = mirror.subscribeSyncs(listener);
      const stopFollowing = subscribe(() => mirror.setState(read()));
      return () => {
        stopFollowing();
        stopListening();
      };
    },
    dispose: () => mirror.destroy(),
  };
}
