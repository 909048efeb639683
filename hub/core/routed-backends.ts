import type { HubBackend } from '../stores/hub-backend.ts';

/** Data that a part of the hub wants to store. The resolver decides where. */
export interface RoutedBackendDescriptor {
  /** "synced-store" or "widget-store". */
  consumer: string;
  key: string;
  /** Hints, such as whether a widget requested persistence and is allowed to have it. */
  context?: Readonly<Record<string, unknown>>;
}

/** Chooses the backend for some data. If it returns undefined, the hub's own rules apply. */
export type PersistenceResolver = (request: RoutedBackendDescriptor & { profile: string }) => HubBackend | undefined;

/** Remembers which backend has which data, so that it can be cleared later. */
export class RoutedBackends {
  readonly #resolver: PersistenceResolver | undefined;
  readonly #answers = new Map<string, HubBackend | undefined>();
  readonly #routes = new Map<string, Map<string, HubBackend>>();

  constructor(resolver: PersistenceResolver | undefined) {
    this.#resolver = resolver;
  }

  /** Returns the backend for some data. The resolver is asked only once until the backends are released. */
  lookUp(descriptor: RoutedBackendDescriptor, profile: string): HubBackend | undefined {
    const id = JSON.stringify([descriptor.consumer, descriptor.key]);
    if (!this.#answers.has(id)) this.#answers.set(id, this.#resolver?.({ ...descriptor, profile }));
    return this.#answers.get(id);
  }

  record(profile: string, fullKey: string, backend: HubBackend): void {
    const routes = this.#routes.get(profile) ?? new Map<string, HubBackend>();
    this.#routes.set(profile, routes.set(fullKey, backend));
  }

  route(profile: string, fullKey: string): HubBackend | undefined {
    return this.#routes.get(profile)?.get(fullKey);
  }

  forget(profile: string): void {
    this.#routes.delete(profile);
  }

  async release(except: HubBackend): Promise<void> {
    const backends = new Set([...this.#answers.values()].filter((backend) => backend && backend !== except));
    this.#answers.clear();
    for (const backend of backends) {
      try {
        await backend?.dispose?.();
      } catch (error) {
        console.error('PersistenceRouter: backend dispose failed:', error);
      }
      for (const routes of this.#routes.values()) {
        for (const [key, taker] of routes) if (taker === backend) routes.delete(key);
      }
    }
  }
}
