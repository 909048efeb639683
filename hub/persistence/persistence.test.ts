/*
 * Checks how the hub stores data: in files, and through `PersistenceRouter`, which separates the
 * data by profile. Many assertions compare a whole backend dump, so they also fix the stored
 * format: the registry in `hub/profiles` and, for each profile, an index of its keys. Views are
 * created once and kept across `switchProfile`, since they have to follow the current profile.
 */
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type HubBackend, MemoryHubBackend, normalizeProfileId, PersistenceApi, PersistenceRouter } from '#hub';
import { FileHubBackend } from '#hub/persistence';

let folder: string;
beforeEach(() => {
  // `user/data` doesn't exist yet, so `setItem` has to create both levels. The clean-up therefore
  // goes two levels up, to the temporary folder itself.
  folder = join(mkdtempSync(join(tmpdir(), 'hub-')), 'user', 'data');
});
afterEach(() => {
  rmSync(join(folder, '..', '..'), { recursive: true, force: true });
  vi.restoreAllMocks();
});

test('each key is stored in its own file, and a missing key is null', async () => {
  const backend = new FileHubBackend({ directory: () => folder });
  // The folder is still missing at this point: reading gives null, and removing does nothing
  // instead of failing.
  expect(await backend.getItem('hub/id')).toBeNull();
  await backend.removeItem('hub/id');
  await backend.setItem('hub/id', 'hub-12');
  // Characters outside the permitted set become underscores, slashes included, so this key can't
  // lead out of the folder. `/ä:` turns into three underscores, which gives `.._.._etc___b` after
  // the prefix.
  await backend.setItem('../../etc/ä:b', 'é');
  expect(await backend.getItem('hub/id')).toBe('hub-12');
  expect(await backend.getItem('../../etc/ä:b')).toBe('é');
  expect(readdirSync(folder).sort()).toEqual(['qvn-hub..._.._etc___b', 'qvn-hub.hub_id']);
  await backend.removeItem('hub/id');
  expect(await backend.getItem('hub/id')).toBeNull();
});

// Replaced characters and repeated underscores shrink to one underscore. The default id has to
// stay as it is when it is normalized again.
test.each([
  ['abc/123', 'abc_123'],
  ['abc#123', 'abc_123'],
  ['abc__123', 'abc_123'],
  ['a.b-c', 'a.b-c'],
  ['', normalizeProfileId(undefined)],
  [normalizeProfileId(undefined), normalizeProfileId(undefined)],
])('the profile id "%s" is normalized to "%s"', (id, normalized) => expect(normalizeProfileId(id)).toBe(normalized));

test('each profile has its own data, which can be cleared separately', async () => {
  const defaultBackend = new MemoryHubBackend();
  const router = new PersistenceRouter({ defaultBackend, profile: 'one' });
  const stored = () => defaultBackend.dump();
  await router.ensureProfileRegistered();
  const view = router.scopedDefaultView('synced-store');
  // Both writes also update the profile's key index. Run at the same time, they must not overwrite
  // each other's entry. The second write to `a` below must not add another one.
  await Promise.all([view.setItem('a', '1'), view.setItem('b', '2')]);
  await view.setItem('a', '3');
  await router.recordLastProfile();
  expect(stored()).toEqual({
    'hub/profiles': '{"v":1,"profiles":["one"],"lastProfile":"one"}',
    'profile/one/keys': '{"v":1,"keys":[{"k":"profile/one/synced-store/a"},{"k":"profile/one/synced-store/b"}]}',
    'profile/one/synced-store/a': '3',
    'profile/one/synced-store/b': '2',
  });

  await router.switchProfile('two');
  expect(await view.getItem('a')).toBeNull();
  await view.setItem('a', 'of two');
  // Profile `one` is cleared while `two` is active. Its values, its index and its registry entry
  // go, and so does `lastProfile`, which pointed to it.
  expect(await router.clearProfile('one')).toEqual({ skippedKeys: [] });
  expect(stored()).toEqual({
    'hub/profiles': '{"v":1,"profiles":["two"]}',
    'profile/two/keys': '{"v":1,"keys":[{"k":"profile/two/synced-store/a"}]}',
    'profile/two/synced-store/a': 'of two',
  });
  await defaultBackend.setItem('hub/id', 'hub-1');
  // The active profile stays registered although its data is gone. The hub's own id survives too,
  // unless `includeIdentity` is set.
  await router.clearAll();
  expect(stored()).toEqual({ 'hub/id': 'hub-1', 'hub/profiles': '{"v":1,"profiles":["two"]}' });
  await router.clearAll({ includeIdentity: true });
  expect(stored()).toEqual({ 'hub/profiles': '{"v":1,"profiles":["two"]}' });
  await expect(router.switchProfile(7)).rejects.toThrow('Invalid profile id "7"');
});

test('routed data goes to the backend that the resolver returns for the current profile', async () => {
  const warnings = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const elsewhere = new Map<string, MemoryHubBackend & HubBackend>();
  const disposed: string[] = [];
  const defaultBackend = new MemoryHubBackend();
  const options = {
    defaultBackend,
    // Only `settings` is routed, and the profile `nobody` has no backend. The map returns the same
    // backend for a profile each time, so a later router finds the earlier data.
    resolver: ({ consumer, profile }: { consumer: string; profile: string }) => {
      if (consumer !== 'settings' || profile === 'nobody') return undefined;
      const backend: HubBackend & MemoryHubBackend = elsewhere.get(profile) ?? new MemoryHubBackend();
      backend.dispose = () => void disposed.push(profile);
      elsewhere.set(profile, backend);
      return backend;
    },
  };
  const router = new PersistenceRouter({ ...options, profile: 'one' });
  expect(router.resolveRouted({ consumer: 'other', key: 'k' })).toBeUndefined();
  const view = router.resolveRouted({ consumer: 'settings', key: 'k' })!;
  await view.setItem('k', '1');
  await router.switchProfile('two');
  // Switching away disposes the old profile's backend. The view from before the switch then works
  // on the new one.
  expect(disposed).toEqual(['one']);
  expect(await view.getItem('k')).toBeNull();
  await view.setItem('k', '2');
  await router.switchProfile('nobody');
  await view.setItem('k', '3');
  expect(warnings).toHaveBeenCalledWith('PersistenceRouter: routed write of "settings/k" has no backend - ignored');
  // The value `3` is in neither backend, as the write was dropped with a warning. Routed keys have
  // no profile prefix, because each profile has a backend of its own.
  expect([...elsewhere].map(([profile, backend]) => [profile, backend.dump()])).toEqual([
    ['one', { 'settings/k': '1' }],
    ['two', { 'settings/k': '2' }],
  ]);
  // The index stays in the default backend even for routed keys, and marks them as `routed`.
  expect(await defaultBackend.getItem('profile/one/keys')).toBe('{"v":1,"keys":[{"k":"settings/k","routed":true}]}');

  // This router hasn't resolved `settings` yet, so it can't reach that backend: the clearing
  // reports the key as skipped and the data stays. Once the consumer has been resolved and used,
  // the same call deletes it.
  const later = new PersistenceRouter({ ...options, profile: 'one' });
  expect(await later.clearProfile('one')).toEqual({ skippedKeys: ['settings/k'] });
  expect(elsewhere.get('one')?.dump()).toEqual({ 'settings/k': '1' });
  await later.resolveRouted({ consumer: 'settings', key: 'k' })?.setItem('k', '4');
  expect(await later.clearProfile('one')).toEqual({ skippedKeys: [] });
  expect(elsewhere.get('one')?.dump()).toEqual({});
});

test('an unreadable profile registry counts as empty, and a failed write is only logged', async () => {
  const said = vi.spyOn(console, 'error').mockImplementation(() => {});
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const backend = new MemoryHubBackend();
  await backend.setItem('hub/profiles', '{"v":2,"profiles":["old"]}');
  const router = new PersistenceRouter({ defaultBackend: backend });
  await router.ensureProfileRegistered();
  // The registry with version 2 isn't migrated. A new one replaces it, and the profile `old` is
  // gone.
  expect(await backend.getItem('hub/profiles')).toBe('{"v":1,"profiles":["default"]}');
  expect(warned.mock.calls[0]?.[0]).toBe('PersistenceRouter: ignoring profile registry with unknown shape:');
  await backend.setItem('hub/profiles', 'no JSON');
  expect(await router.readLastProfile()).toBeUndefined();
  // From here on each write fails, but `recordLastProfile` must still resolve.
  backend.setItem = () => Promise.reject(new Error('full'));
  await router.recordLastProfile();
  // The first read error comes from `readLastProfile`, the second from `recordLastProfile`, which
  // reads the registry before it writes.
  expect(said.mock.calls.map(([text]) => text)).toEqual([
    'PersistenceRouter: failed to read the profile registry:',
    'PersistenceRouter: failed to read the profile registry:',
    'PersistenceRouter: failed to record the last profile:',
  ]);
});

test('the hub is notified after the active profile has been cleared', async () => {
  const defaultBackend = new MemoryHubBackend();
  const told: unknown[] = [];
  const router = new PersistenceRouter({ defaultBackend });
  const api = new PersistenceApi(router, defaultBackend, {
    // The dump is taken inside the callback. An empty one proves that the data was already deleted
    // when the hub was told.
    onActiveProfileCleared: () => void told.push(defaultBackend.dump()),
  });
  await api.scopedView('synced-store').setItem('a', '1');
  // This profile isn't the active one, so the hub hears nothing.
  await api.clearProfile('other');
  expect(told).toEqual([]);
  await api.clearProfile('');
  expect(told).toEqual([{}]);
});
