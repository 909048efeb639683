/*
 * Checks that when the list of persisted channels is saved twice in quick succession, the newer
 * list is the one that stays.
 */
import { expect, test } from 'vitest';
import { MemoryHubBackend, SyncedStoreHub } from '#hub';
import { PersistedChannels } from './persisted-channels.ts';

test("a slow write of the channel list doesn't overwrite a newer one", async () => {
  const files = new MemoryHubBackend();
  const write = files.setItem.bind(files);
  // The first write is delayed by 20 ms and the second by 0, so writes that ran side by side would
  // finish in reverse order.
  const delays = [20, 0];
  files.setItem = async (key, text) => {
    await new Promise((resolve) => setTimeout(resolve, delays.shift()));
    await write(key, text);
  };
  const channels = new PersistedChannels(() => files, new SyncedStoreHub());
  channels.add('one');
  channels.add('two');
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(files.dump()).toEqual({ index: '{"v":1,"channels":["one","two"]}' });
});
