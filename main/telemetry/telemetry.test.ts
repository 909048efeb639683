import { beforeEach, expect, test, vi } from 'vitest';
import { TELEMETRY_CHANNEL } from '#bridge';
import { installShell } from '#platform/shell';
import { createTestShell } from '#platform/shell/browser';
import { initTelemetryGenerator, TelemetryExecutor, TelemetryHub, telemetryGenerator } from './index.ts';

/** Records the calls that it gets. */
class Notes extends TelemetryExecutor {
  readonly done: unknown[][] = [];
  track = (...args: unknown[]) => void this.done.push(['track', ...args]);
  addSuperProperty = (...args: unknown[]) => void this.done.push(['addSuperProperty', ...args]);
  removeSuperProperty = (...args: unknown[]) => void this.done.push(['removeSuperProperty', ...args]);
  setClientId = (...args: unknown[]) => void this.done.push(['setClientId', ...args]);
  setUserId = (...args: unknown[]) => void this.done.push(['setUserId', ...args]);
  setOSType = (...args: unknown[]) => void this.done.push(['setOSType', ...args]);
}

const complaints = vi.spyOn(console, 'error').mockReturnValue();
beforeEach(() => complaints.mockClear());

test('events from the main process and from pages are recorded together, in their order', async () => {
  telemetryGenerator.track('Too early');
  expect(complaints).toHaveBeenCalledOnce();

  const desktop = createTestShell();
  installShell(desktop);
  const hub = new TelemetryHub();
  const notes = new Notes();
  initTelemetryGenerator(hub);
  notes.registerIpcEventListener(hub);
  const rights = { kind: 'signin', origins: ['https://pages.example'] };
  const { page } = desktop.windows.create({ page: { rights } });
  await page.load('https://pages.example/');
  const send = (call: unknown) => desktop.simulate.page(page).send(TELEMETRY_CHANNEL, call);

  telemetryGenerator.track('Orrin Button Invoked');
  send({ $method: 'track', eventName: 'Sign in Launched', params: { from: 'page' } });
  telemetryGenerator.addSuperProperty('Signed In', true);
  telemetryGenerator.removeSuperProperty('Signed In');
  telemetryGenerator.setClientId('client');
  telemetryGenerator.setUserId();
  telemetryGenerator.setOSType('Windows');
  expect(notes.done).toEqual([
    ['track', 'Orrin Button Invoked', undefined],
    ['track', 'Sign in Launched', { from: 'page' }],
    ['addSuperProperty', 'Signed In', true, true],
    ['removeSuperProperty', 'Signed In'],
    ['setClientId', 'client'],
    ['setUserId', undefined],
    ['setOSType', 'Windows'],
  ]);

  complaints.mockClear();
  send({ $method: 'trak' });
  expect(complaints).toHaveBeenCalledWith('TelemetryExecutor: Unknown method trak');
  notes.unregisterIpcEventListener(hub);
  telemetryGenerator.track('Too late');
  expect([notes.done.length, complaints.mock.calls.length]).toEqual([7, 1]);
});

test('a new blacklist replaces the old one', () => {
  const notes = new Notes();
  notes.setBlacklistedEvents(['a']);
  expect(notes.isEventBlacklisted('a')).toBe(true);
  notes.setBlacklistedEvents(undefined);
  expect(notes.isEventBlacklisted('a')).toBe(false);
});
