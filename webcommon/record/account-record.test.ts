/*
 * Checks that AccountRecord loses no settings and leaves none behind that it shouldn't. A
 * simulation with random steps covers tabs, browsers and accounts that get in each other's way.
 * The other tests follow single cases on in-memory storage: a guest, a full storage, and a
 * sign-out with and without unsent changes.
 */
import { expect, test, vi } from 'vitest';
import { MAX_LISTS } from '#common';
import { randomFrom } from '../../common/engagement/random.fixture.ts';
import { AccountRecord } from './account-record.ts';
import { app, Browsers } from './browsers.fixture.ts';
import { memoryStorage } from './memory-storage.ts';

/**
 * Runs the work at once without any waiting, which is enough where changes don't compete. The
 * simulation brings its own locks.
 */
const locks = { request: async (_: string, work: () => unknown) => work() } as unknown as LockManager;
const lists = [{ id: 1, list_name: '7b', last_modified_date: 2 }];

// The seed in the message is enough to repeat a failing run, since it determines all 50 steps.
test('random changes in several tabs and accounts never lose or mix up lists, nor restore deleted ones', async () => {
  for (let seed = 0; seed < 300; seed += 1) {
    const browsers = new Browsers(randomFrom(seed));
    await browsers.run(50);
    const { found, expected } = await browsers.find();
    expect(found, `seed ${seed}`).toEqual(expected);
  }
});

test('a support agent’s browser stores nothing from a teacher’s account that she views', async () => {
  const storage = memoryStorage();
  const record = new AccountRecord(app, 1, { storage, locks });
  await record.open('Ada', { isGuest: true });
  record.start('Ada', {});
  record.update({ spinnerList: lists });
  expect(await record.mergeCloud('Ada', undefined)).toMatchObject({ upload: { spinnerList: lists } });
  expect(Object.keys(storage)).toEqual([]);
  // Opening a normal account after a guest has to switch back to the browser's storage.
  await record.open('Ben');
  expect(record.lastUser).toBe('Ben');
});

test('changes are uploaded even if the browser’s storage is full', async () => {
  const storage = memoryStorage();
  const record = new AccountRecord(app, 1, { storage, locks });
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.spyOn(storage, 'setItem').mockImplementation(() => {
    throw new DOMException('No room', 'QuotaExceededError');
  });
  await record.open('Ada');
  record.start('Ada', {});
  record.update({ spinnerList: lists });
  expect(await record.mergeCloud('Ada', undefined)).toMatchObject({ upload: { spinnerList: lists } });
  // The unsaved change lives only in the tab's own entry, which belongs to Ada and must not turn
  // up for Ben.
  expect(await record.mergeCloud('Ben', undefined)).toBeUndefined();
});

test('a sign-out deletes only data that is already in the cloud', async () => {
  const storage = memoryStorage();
  const record = new AccountRecord(app, 1, { storage, locks });
  // One list more than the cloud takes, so Ada's copy is never complete there, even after a
  // successful upload.
  const many = Array.from({ length: MAX_LISTS + 1 }, (_, index) => ({ ...lists[0]!, id: index + 1 }));
  for (const [userId, spinnerList] of Object.entries({ Ada: many, Ben: lists, Cem: lists })) {
    await record.open(userId);
    record.start(userId, {});
    record.update({ spinnerList });
    const met = await record.mergeCloud(userId, undefined);
    // This change comes during the upload.
    if (userId === 'Cem') record.update({ spinnerList: [] });
    // For Cem, the first update sets the count to 1 and `mergeCloud` adds the tab's entry again,
    // so it returns 2. The late change makes it 3, so this call doesn't clear it.
    await record.noteSent(userId, met!.unsent);
    // Another window may sign out, which knows nothing of the upload.
    await new AccountRecord(app, 2, { storage, locks }).forget(userId);
  }
  expect((await record.open('Ada'))?.spinnerList).toHaveLength(many.length);
  expect(await record.open('Ben')).toBeUndefined();
  expect(await record.open('Cem')).toBeDefined();
});
