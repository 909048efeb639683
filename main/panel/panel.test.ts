import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { SimulatedPanel } from '#platform/panel';
import { installShell, type Platform } from '#platform/shell';
import { createTestShell } from '#platform/shell/browser';
import { HidUsage, parseHidReport } from './hid-reports.ts';
import { PanelDeviceManager } from './panel-manager.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

/** Creates a manager and waits until it has looked for panels. */
function watch(panel: SimulatedPanel, platform: Platform = 'win32') {
  installShell(createTestShell({ platform }));
  const manager = new PanelDeviceManager(panel);
  const statuses: boolean[] = [];
  const presses: number[] = [];
  manager.on('broadcast_status', (isConnected) => statuses.push(isConnected));
  manager.on('hid_report', ({ usage, pressed }) => pressed && presses.push(usage));
  manager.initialize();
  vi.advanceTimersByTime(500);
  return { manager, statuses, presses };
}

test.each([
  [[4, 4, 32, 1], { usage: HidUsage.OrrinButton, pressed: true }],
  [[4, 4, 32, 0], { usage: HidUsage.OrrinButton, pressed: false }],
  [[4, 3, 32], { usage: HidUsage.OrrinButton, pressed: false }],
  [[4, 4, 38, 1], { usage: HidUsage.MultiFunctionButton, pressed: true }],
  [[4, 4, 32], { usage: HidUsage.Reserved }],
  [[5, 3, 39], { usage: HidUsage.Reserved }],
  [[4, 9, 39], { usage: HidUsage.Reserved }],
  [[4, 3, 99], { usage: HidUsage.Reserved }],
  [[4, 3], { usage: HidUsage.Reserved }],
])('the panel’s report %j is read', (bytes, report) => {
  expect(parseHidReport(Uint8Array.from(bytes))).toEqual(report);
});

test.each([
  ['win32', [4, 5, 12, 8, 43]],
  ['darwin', [4, 5, 12, 1, 82]],
  ['linux', [4, 7, 12, 8, 0, 0, 81]],
] as const)('a panel on %s gets its key codes and a regular sign that the suite is running', (platform, keys) => {
  const panel = new SimulatedPanel();
  panel.attach();
  watch(panel, platform);
  vi.advanceTimersByTime(300);
  expect(panel.received).toEqual([[4, 3, 39], keys]);
  vi.advanceTimersByTime(5000);
  expect(panel.received.at(-1)).toEqual([4, 3, 39]);
});

test('a panel is connected again after its connection broke or it was unplugged', () => {
  const panel = new SimulatedPanel();
  const { presses, statuses } = watch(panel);
  panel.attach();
  vi.advanceTimersByTime(300);
  panel.press('orrin');
  panel.breakConnection();
  panel.press('orrin');
  vi.advanceTimersByTime(1000);
  panel.press('multi-function');
  panel.detach();
  vi.advanceTimersByTime(10_000);
  panel.attach();
  vi.advanceTimersByTime(300);
  panel.press('orrin');
  expect(presses).toEqual([HidUsage.OrrinButton, HidUsage.MultiFunctionButton, HidUsage.OrrinButton]);
  expect(statuses).toEqual([true, false, true]);
});

test('if one of two identical panels is unplugged, the buttons of the other still work', () => {
  const panel = new SimulatedPanel();
  const { presses, statuses } = watch(panel);
  panel.attach();
  const [second] = panel.devices();
  panel.emit('attach', second!);
  vi.advanceTimersByTime(300);
  panel.emit('detach', second!);
  panel.press('orrin');
  expect(presses).toEqual([HidUsage.OrrinButton]);
  panel.detach();
  expect(statuses).toEqual([true, false]);
});

test('a panel that can’t be opened is retried five times, and again when it is reconnected', () => {
  const panel = new SimulatedPanel();
  const { statuses, manager } = watch(panel);
  const open = vi.spyOn(panel, 'open').mockImplementation(() => {
    throw new Error('No permission');
  });
  const texts: string[] = [];
  manager.on('message', (text) => texts.push(text));
  panel.attach();
  vi.advanceTimersByTime(60_000);
  expect(open).toHaveBeenCalledTimes(6);
  expect(statuses).toEqual([true, false]);
  expect(texts.join()).toContain('give up reconnect, just emit the error. No permission');
  open.mockRestore();
  panel.detach();
  panel.attach();
  vi.advanceTimersByTime(300);
  expect(panel.received).not.toEqual([]);
});
