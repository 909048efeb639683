import { expect, test } from 'vitest';
import { MemoryHubBackend, SyncedStoreHub } from '#hub';
import { PersistedChannels } from './persisted-channels.ts';

test('a list that takes long to be written does not end up over a newer one', async () => {
  const files = new MemoryHubBackend();
  const write = files.setItem.bind(files);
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
