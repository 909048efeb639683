import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { installShell } from '#platform/shell';
import { createTestShell } from '#platform/shell/browser';
import { Updater } from '#platform/updater';
import { setDeploymentSettings } from '../configuration/index.ts';
import { VersionManager } from '../versions/index.ts';
import { UpdateManager } from './update-manager.ts';

const week = 168 * 60 * 60 * 1000;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] });
  for (const method of ['log', 'info'] as const) vi.spyOn(console, method).mockReturnValue();
  setDeploymentSettings({ updateUrl: 'https://updates.example' });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  setDeploymentSettings({});
});

test('the suite looks for updates at every start, except in the first week after an update', async () => {
  const userData = createTestShell().application.folder('user-data');
  const asks = vi.spyOn(Updater.prototype, 'checkForUpdates').mockResolvedValue();
  const start = async (version: string, later = 0) => {
    vi.setSystemTime(Date.now() + later);
    installShell(createTestShell({ userData, version }));
    asks.mockClear();
    const updater = new Updater({ folder: userData, version, publicKey: '' });
    await new UpdateManager(new VersionManager(), updater).checkForUpdates();
    return asks.mock.calls.length;
  };
  expect(await start('1.0.0')).toBe(1);
  expect(await start('1.0.0')).toBe(1);
  expect(await start('1.1.0')).toBe(0);
  expect(await start('1.1.0', week)).toBe(0);
  expect(await start('1.1.0', 1)).toBe(1);
  // The clock was a year ahead.
  expect(await start('1.2.0', 52 * week)).toBe(0);
  expect(await start('1.2.0', -52 * week)).toBe(1);
});
