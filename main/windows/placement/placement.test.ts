import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Rect } from '#common';
import { type Display, installShell, type ShellWindow, type WindowOptions } from '#platform/shell';
import { type BrowserShell, createTestShell } from '#platform/shell/browser';
import { DisplayManager } from './display-manager.ts';
import { chooseTarget, DisplayTargeting } from './display-targeting.ts';
import { WindowPositioner } from './window-positioner.ts';

let desktop: BrowserShell;

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

function open(options: Parameters<typeof createTestShell>[0] = {}): void {
  desktop = createTestShell(options);
  installShell(desktop);
  DisplayTargeting.getInstance().updateTargetDisplayId();
}

const full = { width: 1920, height: 1080 };

function openWindow(bounds: Rect, options: WindowOptions = {}): ShellWindow {
  return desktop.windows.create({ bounds, frame: false, ...options });
}

function plug(label: string): void {
  desktop.simulate.person({ type: 'displays', change: { kind: 'add', size: full, label } });
}

test.each([
  ['the only display, whatever its label', ['Stellivo 6'], 0, 0],
  ['the display after the primary one', ['A', 'B', 'C'], 1, 2],
  ['the first display if the primary one is the last', ['A', 'B'], 1, 0],
  ['a panel rather than the next display', ['SV20', 'B', 'C'], 0, 0],
  ['a panel, recognised by the beginning of its label', ['A', 'B', 'SVMX-75'], 0, 2],
  ['not a panel if its label lacks the hyphen', ['A', 'B', 'SV40'], 0, 1],
] as const)('the target display is %s', (_, labels, primary, expected) => {
  const displays = labels.map((label, id) => ({ id, label }) as Display);
  expect(chooseTarget(displays, primary)).toBe(expected);
});

test('if the target display is unplugged, the primary display replaces it', () => {
  open({ displays: [full, { ...full, label: 'Stellivo' }] });
  const targeting = DisplayTargeting.getInstance();
  expect(targeting.getCurrentDisplay().id).toBe(2);
  desktop.simulate.person({ type: 'displays', change: { kind: 'remove', id: 2 } });
  expect(targeting.getCurrentDisplay().id).toBe(1);
});

test('a window that is moved takes the keyboard from another window of the suite, but not from the teacher’s slides', async () => {
  open();
  const [window, other] = [openWindow({ x: 0, y: 0, width: 300, height: 200 }), openWindow({ x: 0, y: 0, ...full })];
  const move = async (x: number) => {
    new WindowPositioner().updateTargets([{ window, x, y: 50 }]);
    await vi.advanceTimersByTimeAsync(1000);
    return [window.bounds().x, window.isFocused()];
  };
  other.focus();
  expect(await move(100)).toEqual([100, true]);
  desktop.simulate.openOther({ title: 'Slides' });
  expect(await move(200)).toEqual([200, false]);
});

test('a window is placed again until the system leaves it there', () => {
  open();
  const window = openWindow({ x: 0, y: 0, width: 300, height: 200 }, { resizable: false });
  new WindowPositioner({ positionExactly: true }).updateTargets([{ window, x: 100.4, y: 50, width: 400, height: 300 }]);
  vi.advanceTimersByTime(250);
  expect(window.bounds()).toEqual({ x: 100, y: 50, width: 400, height: 300 });
  window.setBounds({ x: 7, width: 399 });
  vi.advanceTimersByTime(250);
  expect(window.bounds()).toEqual({ x: 100, y: 50, width: 400, height: 300 });
  expect(window.traits().resizable).toBe(false);
  vi.advanceTimersByTime(250);
  window.setBounds({ x: 7 });
  vi.advanceTimersByTime(5000);
  expect(window.bounds().x, 'the run has ended').toBe(7);
});

test('a window that is already in place doesn’t prevent another one from being moved', () => {
  open();
  const right = openWindow({ x: 10, y: 10, width: 100, height: 100 });
  const wrong = openWindow({ x: 0, y: 0, width: 100, height: 100 });
  new WindowPositioner({ positionExactly: true }).updateTargets([
    { window: right, x: 10, y: 10, width: 120, height: 100 },
    { window: wrong, x: 500, y: 10 },
  ]);
  vi.advanceTimersByTime(250);
  expect([right.bounds().width, wrong.bounds().x]).toEqual([120, 500]);
});

test.each([
  ['by 1 pixel is moved with exact placement', { positionExactly: true }, 1, 101, 100],
  ['by 1 pixel stays on a high-resolution display', { positionExactly: true }, 2, 101, 101],
  ['by 4 pixels is moved on a high-resolution display', { positionExactly: true }, 2, 104, 100],
  ['by 10 pixels stays with rough placement', {}, 1, 110, 110],
  ['by 11 pixels is moved with rough placement', {}, 1, 111, 100],
])('a window that is off %s', (_, options, scaleFactor, from, expected) => {
  open({ displays: [{ ...full, scaleFactor }] });
  const window = openWindow({ x: from, y: 0, width: 100, height: 100 });
  new WindowPositioner(options).updateTargets([{ window, x: 100, y: 0 }]);
  vi.advanceTimersByTime(1000);
  expect(window.bounds().x).toBe(expected);
});

test('a hidden window is placed as soon as it is shown', () => {
  open();
  const window = openWindow({ x: 0, y: 0, width: 100, height: 100 }, { show: false });
  new WindowPositioner().updateTargets([{ window, x: 300, y: 0 }]);
  vi.advanceTimersByTime(10_000);
  expect(window.bounds().x).toBe(0);
  window.show();
  vi.advanceTimersByTime(50);
  expect(window.bounds().x).toBe(300);
});

test('a maximized window moves to its display and stays maximized', () => {
  open({ displays: [full, full] });
  const window = openWindow({ x: 0, y: 0, width: 100, height: 100 });
  window.maximize();
  new WindowPositioner().updateTargets([{ window, x: 1920, y: 0, displayId: 2 }]);
  vi.advanceTimersByTime(1000);
  expect(window.isMaximized()).toBe(true);
  expect(window.bounds()).toEqual(desktop.displays.all()[1]!.workArea);
});

test.each(['win32', 'darwin'] as const)(
  'on %s, a second display is reported until the window has moved there',
  (platform) => {
    open({ platform });
    const window = openWindow({ x: 0, y: 0, width: 100, height: 100 });
    const changes: number[] = [];
    const watcher = new DisplayManager(window);
    watcher.on('display-count-changed', ({ id }) => changes.push(id));
    watcher.on('display-changed', ({ id }) => changes.push(id));
    plug('Stellivo');
    // macOS rearranges displays in steps, so a state must be seen twice there.
    expect(changes).toEqual(platform === 'win32' ? [2] : []);
    vi.advanceTimersByTime(500);
    expect(changes.length).toBe(platform === 'win32' ? 2 : 1);
    window.setBounds({ x: 1920 });
    const before = changes.length;
    vi.advanceTimersByTime(10_000);
    expect(changes.slice(before)).toEqual(platform === 'win32' ? [2] : []);
  },
);

test('on Windows, listeners are notified at once when a display is removed', () => {
  open({ displays: [full, full] });
  const window = openWindow({ x: 1920, y: 0, width: 100, height: 100 });
  const watcher = new DisplayManager(window, { emitDisplayRemovedEvent: true });
  const changed = vi.fn();
  watcher.on('display-count-changed', changed);
  desktop.simulate.person({ type: 'displays', change: { kind: 'remove', id: 2 } });
  expect(changed.mock.calls.map(([{ id }]) => id)).toEqual([1]);
  watcher.removeListeners();
  plug('Stellivo');
  vi.advanceTimersByTime(10_000);
  expect(changed).toHaveBeenCalledTimes(1);
});

test('a display’s change of size is reported once', () => {
  open();
  const watcher = new DisplayManager(openWindow({ x: 0, y: 0, width: 100, height: 100 }));
  const changed = vi.fn();
  watcher.on('display-changed', changed);
  desktop.simulate.person({ type: 'displays', change: { kind: 'resize', id: 1, size: { width: 800, height: 600 } } });
  vi.advanceTimersByTime(10_000);
  expect(changed.mock.calls.map(([{ bounds }]) => bounds.width)).toEqual([800]);
});
