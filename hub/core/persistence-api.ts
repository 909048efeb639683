/*
 * Puts one storage interface over the plain backend and the router. The item methods use keys
 * exactly as given, while the scoped and routed views come from the router, which enters written
 * keys in the profile's ledger. Clearing is left to the router, and a hook then tells the owner if
 * the active profile was affected.
 */
import type { HubBackend } from '../stores/hub-backend.ts';
import type { ClearResult, PersistenceRouter } from './persistence-router.ts';
import { normalizeProfileId } from './profiles.ts';
import type { RoutedBackendDescriptor } from './routed-backends.ts';

export interface PersistenceHooks {
  onActiveProfileCleared?: () => void | Promise<void>;
}

/** The storage that the hub's plugins and its presenter use. */
export class PersistenceApi implements HubBackend {
  readonly #router: PersistenceRouter;
  readonly #hooks: PersistenceHooks;
  readonly #backend: HubBackend;

  constructor(router: PersistenceRouter, backend: HubBackend, hooks: PersistenceHooks = {}) {
    this.#router = router;
    this.#backend = backend;
    this.#hooks = hooks;
  }

  get profile(): string {
    return this.#router.profile;
  }

  /** Reads a key that belongs to no profile and is in no ledger. The same applies to `setItem` and `removeItem`. */
  getItem(key: string): Promise<string | null> {
    return this.#backend.getItem(key);
  }

  setItem(key: string, text: string): Promise<void> {
    return this.#backend.setItem(key, text);
  }

  removeItem(key: string): Promise<void> {
    return this.#backend.removeItem(key);
  }

  async clearProfile(value: unknown): Promise<ClearResult> {
    const result = await this.#router.clearProfile(value);
    // Compares normalized ids, so that clearing `undefined` counts as clearing "default". The hook
    // also runs when some keys were skipped, and if it fails, the caller's promise rejects.
    if (normalizeProfileId(value) === this.profile) await this.#hooks.onActiveProfileCleared?.();
    return result;
  }

  async clearAll(options?: { includeIdentity?: boolean }): Promise<ClearResult> {
    const result = await this.#router.clearAll(options);
    // The router includes the active profile in a full clear, so no comparison is needed.
    await this.#hooks.onActiveProfileCleared?.();
    return result;
  }

  resolveRoutedBackend(descriptor: RoutedBackendDescriptor): HubBackend | undefined {
    return this.#router.resolveRouted(descriptor);
  }

  scopedView(consumer: string): HubBackend {
    return this.#router.scopedDefaultView(consumer);
  }
}
