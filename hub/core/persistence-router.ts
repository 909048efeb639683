/*
 * Gives parts of the hub storage views that follow the active profile, and clears a profile by
 * walking through the ledger of its keys. A scoped view puts the profile into the key and uses the
 * default backend; a routed view asks the resolver's backend and leaves the profile out of the
 * key. Both record a key before writing its data. Ledgers and the registry are always kept in the
 * default backend, and their updates share one queue, so that no read-and-write-back overtakes
 * another. Clearing and reading the last profile wait for that queue first.
 */
import type { HubBackend } from '../stores/hub-backend.ts';
import {
  type KeysLedger,
  normalizeProfileId,
  type ProfileRegistry,
  readKeysLedger,
  readProfileRegistry,
  writeKeysLedger,
} from './profiles.ts';
import { type PersistenceResolver, type RoutedBackendDescriptor, RoutedBackends } from './routed-backends.ts';

const HUB_IDENTITY_KEY = 'hub/id';

const registryKey = 'hub/profiles';
/**
 * The ledger of "work" is stored as "profile/work/keys", and it lists routed keys too.
 */
const ledgerKey = (profile: string) => `profile/${profile}/keys`;

export interface PersistenceRouterOptions {
  defaultBackend: HubBackend;
  resolver?: PersistenceResolver | undefined;
  profile?: string | undefined;
}

/** The keys that could not be cleared. */
export interface ClearResult {
  skippedKeys: string[];
}

/**
 * Separates the data of each profile and of each part of the hub. Keeps a ledger of every profile's keys, so that the
 * profile can be cleared. If a ledger or the profile registry can't be written, the operation that caused it still
 * succeeds.
 */
export class PersistenceRouter {
  readonly #defaultBackend: HubBackend;
  readonly #routed: RoutedBackends;
  /**
   * Ledgers already loaded. `#recordKey` changes these maps in place, and `clearProfile` drops
   * them.
   */
  readonly #ledgers = new Map<string, KeysLedger>();
  #profile: string;
  /**
   * The tail of the write queue. It doesn't reject, because `#queue` catches the errors of its
   * tasks.
   */
  #writes: Promise<void> = Promise.resolve();

  static normalizeProfileId = normalizeProfileId;

  constructor({ defaultBackend, resolver, profile }: PersistenceRouterOptions) {
    this.#defaultBackend = defaultBackend;
    this.#routed = new RoutedBackends(resolver);
    this.#profile = normalizeProfileId(profile);
  }

  get profile(): string {
    return this.#profile;
  }

  ensureProfileRegistered(): Promise<void> {
    // Taken now, because the queued task may run after the profile has changed.
    const profile = this.#profile;
    return this.#queue('update the profile registry', () =>
      this.#changeRegistry((registry) =>
        registry.profiles.includes(profile) ? registry : { ...registry, profiles: [...registry.profiles, profile] },
      ),
    );
  }

  recordLastProfile(): Promise<void> {
    const lastProfile = this.#profile;
    return this.#queue('record the last profile', () =>
      this.#changeRegistry((registry) =>
        registry.lastProfile === lastProfile ? registry : { ...registry, lastProfile },
      ),
    );
  }

  async readLastProfile(): Promise<string | undefined> {
    // A last profile that was recorded just before must already be stored when this reads it.
    await this.#writes;
    return (await this.#readRegistry()).lastProfile;
  }

  async switchProfile(value: unknown): Promise<void> {
    // Comes first, so that an invalid id throws before any backend is released.
    const profile = normalizeProfileId(value);
    // The remembered backends were chosen for the old profile, and they aren't stored by profile.
    // Without the release, the new profile would go on using them.
    await this.releaseRoutedBackends();
    this.#profile = profile;
    await this.ensureProfileRegistered();
  }

  releaseRoutedBackends(): Promise<void> {
    // The default backend is excluded from disposal, since the router itself still needs it.
    return this.#routed.release(this.#defaultBackend);
  }

  /** Returns a view that looks up its backend at each access, so that it follows a change of the profile. */
  resolveRouted(descriptor: RoutedBackendDescriptor): HubBackend | undefined {
    // This only decides whether there is a view at all; each access looks up the backend again.
    if (!this.#routed.lookUp(descriptor, this.#profile)) return undefined;
    const fullKey = (key: string) => `${descriptor.consumer}/${key}`;
    const backendOf = (key: string) => this.#routeAgain(descriptor, fullKey(key));
    return {
      getItem: async (key) => (await backendOf(key)?.getItem(fullKey(key))) ?? null,
      setItem: async (key, text) => {
        const backend = backendOf(key);
        if (!backend) {
          console.warn(`PersistenceRouter: routed write of "${fullKey(key)}" has no backend - ignored`);
          return;
        }
        // The ledger comes first: if the hub stops between the two steps, there is a recorded key
        // without data rather than data that clearing would miss.
        await this.#recordKey(this.#profile, fullKey(key), true);
        await backend.setItem(fullKey(key), text);
      },
      removeItem: async (key) => {
        await backendOf(key)?.removeItem(fullKey(key));
      },
    };
  }

  scopedDefaultView(consumer: string): HubBackend {
    // Consumer "synced-store" and key "a" in profile "work" give "profile/work/synced-store/a".
    const fullKey = (key: string) => `profile/${this.#profile}/${consumer}/${key}`;
    return {
      getItem: (key) => this.#defaultBackend.getItem(fullKey(key)),
      setItem: async (key, text) => {
        // Computed once, so that the ledger and the data get the same key even if the profile
        // changes during the wait.
        const full = fullKey(key);
        await this.#recordKey(this.#profile, full, false);
        await this.#defaultBackend.setItem(full, text);
      },
      removeItem: (key) => this.#defaultBackend.removeItem(fullKey(key)),
    };
  }

  async clearProfile(value: unknown): Promise<ClearResult> {
    const profile = normalizeProfileId(value);
    // Keys whose recording is still queued must be in the ledger before it is walked through.
    await this.#writes;
    const skippedKeys: string[] = [];
    for (const [key, { routed }] of await this.#loadLedger(profile)) {
      // Routes exist in memory only. A routed key that hasn't been accessed since the hub started
      // has none and is reported as skipped.
      const backend = routed ? this.#routed.route(profile, key) : this.#defaultBackend;
      const what = `${routed ? 'routed clear' : 'clear'} of "${key}" failed:`;
      if (!backend || !(await removed(backend, key, what))) skippedKeys.push(key);
    }
    await removed(this.#defaultBackend, ledgerKey(profile), `failed to remove the "${profile}" keys ledger:`);
    this.#ledgers.delete(profile);
    this.#routed.forget(profile);
    await this.#queue('update the profile registry', () =>
      this.#changeRegistry((registry) => withoutProfile(registry, profile)),
    );
    return { skippedKeys };
  }

  async clearAll({ includeIdentity = false } = {}): Promise<ClearResult> {
    await this.#writes;
    const { profiles } = await this.#readRegistry();
    const skippedKeys: string[] = [];
    // The active profile may be missing from the registry if its registration failed. The set
    // prevents clearing it twice if it is there.
    for (const profile of new Set([...profiles, this.#profile])) {
      skippedKeys.push(...(await this.clearProfile(profile)).skippedKeys);
    }
    await removed(this.#defaultBackend, registryKey, 'failed to remove the profile registry:');
    // The active profile stays in use, so it goes into a new registry.
    await this.ensureProfileRegistered();
    if (includeIdentity) {
      const done = await removed(this.#defaultBackend, HUB_IDENTITY_KEY, 'failed to remove the hub identity:');
      if (!done) skippedKeys.push(HUB_IDENTITY_KEY);
    }
    return { skippedKeys };
  }

  /**
   * Also records the route, which `clearProfile` needs later. If the resolver throws, the access
   * is treated as having no backend: reads give null and writes are ignored.
   */
  #routeAgain(descriptor: RoutedBackendDescriptor, fullKey: string): HubBackend | undefined {
    try {
      const backend = this.#routed.lookUp(descriptor, this.#profile);
      if (backend) this.#routed.record(this.#profile, fullKey, backend);
      return backend;
    } catch (error) {
      console.error('PersistenceRouter: backend re-resolution failed:', error);
      return undefined;
    }
  }

  async #recordKey(profile: string, key: string, routed: boolean): Promise<void> {
    if (this.#ledgers.get(profile)?.has(key)) return;
    await this.#queue(`record "${key}" in the keys ledger`, async () => {
      const ledger = await this.#loadLedger(profile);
      // Checked again, because two writes of the same new key can both pass the first check before
      // either task runs.
      if (ledger.has(key)) return;
      // The map keeps the key even if the write below fails, so it is stored together with the
      // profile's next new key.
      ledger.set(key, { routed });
      await this.#defaultBackend.setItem(ledgerKey(profile), writeKeysLedger(ledger));
    });
  }

  async #loadLedger(profile: string): Promise<KeysLedger> {
    const loaded = this.#ledgers.get(profile);
    if (loaded) return loaded;
    // A ledger that is absent, unreadable or of an unknown form counts as empty, and this result
    // is cached as well.
    const ledger =
      (await this.#read(ledgerKey(profile), readKeysLedger, {
        failed: `failed to load the "${profile}" keys ledger:`,
        unknown: 'ignoring keys ledger with unknown shape:',
      })) ?? new Map();
    this.#ledgers.set(profile, ledger);
    return ledger;
  }

  async #readRegistry(): Promise<ProfileRegistry> {
    const registry = await this.#read(registryKey, readProfileRegistry, {
      failed: 'failed to read the profile registry:',
      unknown: 'ignoring profile registry with unknown shape:',
    });
    return registry ?? { v: 1, profiles: [] };
  }

  async #changeRegistry(change: (registry: ProfileRegistry) => ProfileRegistry): Promise<void> {
    const registry = await this.#readRegistry();
    const changed = change(registry);
    // Compared by identity: a `change` function must return the same object for "nothing to do"
    // and a new one otherwise, without modifying its argument.
    if (changed !== registry) await this.#defaultBackend.setItem(registryKey, JSON.stringify(changed));
  }

  async #read<Value>(
    key: string,
    parse: (record: unknown) => Value | undefined,
    says: { failed: string; unknown: string },
  ): Promise<Value | undefined> {
    try {
      const text = await this.#defaultBackend.getItem(key);
      // An absent key is normal and isn't logged, unlike an unknown form or a failure.
      if (text === null) return undefined;
      const record: unknown = JSON.parse(text);
      const value = parse(record);
      if (!value) console.warn(`PersistenceRouter: ${says.unknown}`, record);
      return value;
    } catch (error) {
      console.error(`PersistenceRouter: ${says.failed}`, error);
      return undefined;
    }
  }

  /** Queues a write. If it fails, that is logged, and the caller isn't told. */
  #queue(what: string, task: () => Promise<void>): Promise<void> {
    // The `catch` ends each link, so the next task runs after a failure too. A task must not await
    // another `#queue` call, since it would wait for itself.
    this.#writes = this.#writes
      .then(task)
      .catch((error) => console.error(`PersistenceRouter: failed to ${what}:`, error));
    return this.#writes;
  }
}

async function removed(backend: HubBackend, key: string, says: string): Promise<boolean> {
  try {
    await backend.removeItem(key);
    return true;
  } catch (error) {
    console.error(`PersistenceRouter: ${says}`, error);
    return false;
  }
}

function withoutProfile(registry: ProfileRegistry, profile: string): ProfileRegistry {
  const isLast = registry.lastProfile === profile;
  if (!isLast && !registry.profiles.includes(profile)) return registry;
  const { lastProfile, profiles, v } = registry;
  // Removing "work" from profiles "default" and "work" with "work" as the last profile leaves only
  // "default" and no `lastProfile`.
  return { v, profiles: profiles.filter((id) => id !== profile), ...(!isLast && lastProfile && { lastProfile }) };
}
