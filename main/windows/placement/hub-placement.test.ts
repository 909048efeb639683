import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { gatedIpc } from '#bridge';
import { WidgetHubMain } from '#hub/desktop';
import { installShell } from '#platform/shell';
import { type BrowserShell, createTestShell } from '#platform/shell/browser';
import { DisplayTargeting, hubPlacement } from './index.ts';

const size = { width: 1000, height: 800 };
let desktop: BrowserShell;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  vi.spyOn(console, 'log').mockReturnValue();
  desktop = createTestShell();
  installShell(desktop);
  DisplayTargeting.getInstance().updateTargetDisplayId();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test.each([
  ['the panel', 'SVNE-65'],
  ['the second display', 'Any'],
])('the hub moves to %s when it is connected, and back when it is removed', async (_, label) => {
  const main = new WidgetHubMain({ ipc: gatedIpc, placement: hubPlacement, autoDestroyOnQuit: false });
  const { width, height } = desktop.displays.primary().workArea;
  const window = await main.createHubWindow({ bounds: { x: 0, y: 0, width, height }, resizable: false });
  const seen: number[] = [];
  main.onDisplayChanged((_, display) => seen.push(display.id));
  desktop.simulate.person({ type: 'displays', change: { kind: 'add', label, size } });
  const [first, second] = desktop.displays.all();
  await vi.advanceTimersByTimeAsync(6000);
  expect(window.bounds()).toEqual(second?.workArea);
  expect(window.traits().resizable).toBe(false);
  expect(seen[0]).toBe(second?.id);

  desktop.simulate.person({ type: 'displays', change: { kind: 'remove', id: second!.id } });
  await vi.advanceTimersByTimeAsync(6000);
  expect(hubPlacement.targeting.getCurrentDisplay()).toEqual(first);
  expect(seen.at(-1)).toBe(first?.id);
  await main.destroy();
});

test('a widget that is already on the right display isn’t moved', async () => {
  const positioner = hubPlacement.createPositioner();
  const window = desktop.windows.create({ bounds: { x: 50, y: 60, width: 300, height: 200 } });
  positioner.updateTargets([{ window, x: 500, y: 500 }]);
  await vi.advanceTimersByTimeAsync(6000);
  expect(window.bounds()).toMatchObject({ x: 50, y: 60 });

  desktop.simulate.person({ type: 'displays', change: { kind: 'add', label: 'Stellivo', size } });
  DisplayTargeting.getInstance().updateTargetDisplayId();
  positioner.updateTargets([{ window, x: 2000, y: 90 }]);
  await vi.advanceTimersByTimeAsync(6000);
  expect(window.bounds()).toMatchObject({ x: 2000, y: 90 });
});
