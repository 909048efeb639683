/** The default profile. `normalizeProfileId` doesn't change it. */
export const DEFAULT_PROFILE_ID = 'default';

/** The known profiles, and the last one that the hub was asked to remember. */
export interface ProfileRegistry {
  v: 1;
  profiles: string[];
  lastProfile?: string;
}

/** Returns a profile id that can be used as a file name. Ids that differ only in other characters share one profile. */
export function normalizeProfileId(value: unknown): string {
  if (value === undefined || value === null || value === '') return DEFAULT_PROFILE_ID;
  if (typeof value !== 'string') throw new Error(`Invalid profile id "${value}" - profile ids must be strings`);
  return value.replace(/[^A-Za-z0-9.-]+/g, '_');
}

/** Returns the registry; undefined if the record has another form. */
export function readProfileRegistry(record: unknown): ProfileRegistry | undefined {
  const { v, profiles, lastProfile } = (record ?? {}) as Record<string, unknown>;
  if (v !== 1 || !Array.isArray(profiles)) return undefined;
  return {
    v: 1,
    profiles: profiles.filter((id) => typeof id === 'string'),
    ...(typeof lastProfile === 'string' && { lastProfile }),
  };
}

/** Every key ever written for a profile, and whether it is stored in a routed backend. */
export type KeysLedger = Map<string, { routed: boolean }>;

/** Returns the ledger; undefined if the record has another form. */
export function readKeysLedger(record: unknown): KeysLedger | undefined {
  const { v, keys } = (record ?? {}) as Record<string, unknown>;
  if (v !== 1 || !Array.isArray(keys)) return undefined;
  return new Map(
    keys.filter((entry) => typeof entry?.k === 'string').map((entry) => [entry.k, { routed: entry.routed === true }]),
  );
}

export function writeKeysLedger(ledger: KeysLedger): string {
  return JSON.stringify({ v: 1, keys: [...ledger].map(([k, { routed }]) => (routed ? { k, routed } : { k })) });
}
