import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { WidgetInstance, WindowsModule } from '#hub';
import type { ShellWindow } from '#platform/shell';
import { shownPage, splashOf, startWidgetDesk } from './widget-desk.fixture.ts';

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const splash = 'file:///pages/splash.html';
const page = 'file:///pages/dice.html';

test('a loaded widget replaces its splash only after the minimum splash duration', async () => {
  const { open } = await startWidgetDesk([{}], { minimumSplashDurationMs: 750 });
  const { window, record } = await open();
  expect(window.isVisible()).toBe(true);
  expect([shownPage(window), record()?.showSplash]).toEqual([splash, true]);
  await vi.advanceTimersByTimeAsync(749);
  expect(shownPage(window)).toBe(splash);
  await vi.advanceTimersByTimeAsync(1);
  expect([shownPage(window), record()?.showSplash, record()?.isLoaded]).toEqual([page, false, true]);
});

test('a window with the mode "on-load" stays hidden until its page has loaded or failed', async () => {
  const { desktop, open } = await startWidgetDesk([
    { showWindowMode: 'on-load', hideSplashMode: 'immediately' },
    { type: 'broken', showWindowMode: 'on-load', entry: 'lost.html' },
  ]);
  const seen: boolean[] = [];
  desktop.windows.on('created', (window) => seen.push(window.isVisible()));
  const [{ window }, broken] = [await open(), await open('broken')];
  await vi.waitFor(() => expect([window.isVisible(), broken.window.isVisible()]).toEqual([true, true]));
  expect(seen).toEqual([false, false]);
  expect([shownPage(window), shownPage(broken.window)]).toEqual([page, splash]);
});

test('a failed widget shows its error on the splash, which can restart it', async () => {
  const { desktop, main, open } = await startWidgetDesk();
  const { instanceId, window, record } = await open();
  await vi.waitFor(() => expect(shownPage(window)).toBe(page));
  main.windows.setError(instanceId, 'no-dice');
  await vi.waitFor(() => expect(shownPage(window)).toBe(splash));
  const splashPage = desktop.simulate.page(splashOf(window)!);
  expect(splashPage.heard.at(-1)).toMatchObject({
    channel: 'widget-config-updated',
    args: [{ instanceId, isLoaded: true, error: 'no-dice' }],
  });
  splashPage.send('restart-widget');
  await vi.waitFor(() => expect(shownPage(window)).toBe(page));
  const [said] = splashPage.heard.at(-1)!.args as [WidgetInstance];
  expect([said.isLoaded, said.error]).toEqual([false, undefined]);
  expect(record()).toMatchObject({ isLoaded: true, error: undefined, showSplash: false });
});

test.each([
  ['is closed while its splash loads', (window: ShellWindow) => window.close()],
  [
    'fails during setup',
    () => {
      throw new Error('no window');
    },
  ],
])('a window that %s leaves no widget behind', async (_, spoil) => {
  const { desktop, main, open } = await startWidgetDesk([{ maximumInstances: 1 }]);
  const closed: string[] = [];
  main.onWidgetClosed(({ instanceId }) => closed.push(instanceId));
  main.onWidgetCreated((_widget, window) => spoil(window));
  await expect(open('dice', { instanceId: 1 })).rejects.toThrow();
  await vi.waitFor(() => expect(main.widgets.getAll()).toEqual([]));
  expect([desktop.windows.all(), closed]).toEqual([[], ['dice-1']]);
  main.onWidgetCreated(() => {});
  expect((await open()).window.isVisible()).toBe(true);
});

test('the closing of a widget is reported once, whether its window or the hub closes it', async () => {
  const { main, open } = await startWidgetDesk();
  const closed: string[] = [];
  main.onWidgetClosed(({ instanceId }) => closed.push(instanceId));
  const [one, other] = [await open(), await open()];
  one.window.close();
  await main.widgets.remove(other.instanceId);
  await vi.waitFor(() => expect(main.widgets.getAll()).toEqual([]));
  expect(closed).toEqual([one.instanceId, other.instanceId]);
});

type Command = [name: keyof WindowsModule, ...args: unknown[]];

test.each<[string, Command[], (window: ShellWindow) => unknown, unknown]>([
  ['moves', [['move', { x: 30.4 }]], placeOf, [30, 100, 400, 300]],
  ['stays on its display', [['move', { x: -900, y: 5000, boundaryMargin: 10 }]], placeOf, [10, 722, 400, 300]],
  ['is resized', [['resize', { width: 500, x: 1800 }]], placeOf, [1420, 100, 500, 300]],
  ['is never larger than the display', [['resize', { width: 9999, height: 9999 }]], placeOf, [0, 0, 1920, 1032]],
  ['is minimized', [['minimize']], (window) => window.isMinimized(), true],
  ['is restored after being minimized', [['minimize'], ['restore']], (window) => window.isFocused(), true],
  ['is maximized', [['maximize']], (window) => window.isMaximized(), true],
  ['is restored after being maximized', [['maximize'], ['restore']], placeOf, [100, 100, 400, 300]],
  ['is hidden', [['hide']], (window) => window.isVisible(), false],
  ['is shown and focused after being hidden', [['hide'], ['focus']], (window) => window.isFocused(), true],
  ['gets an opacity of at most 1', [['setOpacity', 1.5]], (window) => window.traits().opacity, 1],
  ['gets a title', [['setTitle', 'Würfel']], (window) => window.traits().title, 'Würfel'],
  ['enters full screen', [['setFullscreen', true]], placeOf, [0, 0, 1920, 1080]],
  ['docks', [['dock', { side: 'left' }]], placeOf, [0, 0, 640, 1032]],
  ['docks with a size', [['dock', { side: 'top', width: 200, height: 100 }]], placeOf, [860, 0, 200, 100]],
  ['undocks', [['dock', { side: 'left' }], ['undock']], placeOf, [100, 100, 400, 300]],
  ['shows its splash', [['showSplash', true]], shownPage, splash],
  [
    'replaces its splash by its page again',
    [
      ['showSplash', true],
      ['showSplash', false],
    ],
    shownPage,
    page,
  ],
])("on the hub's command, a window %s", async (_, commands, read, expected) => {
  const { main, open } = await startWidgetDesk([{ minSize: { width: 300, height: 200 } }]);
  const { instanceId, window } = await open();
  await vi.waitFor(() => expect(shownPage(window)).toBe(page));
  window.setBounds({ x: 100, y: 100, width: 400, height: 300 });
  const windows = main.windows as unknown as Record<string, (...args: unknown[]) => void>;
  for (const [name, ...args] of commands) windows[name]!.call(main.windows, instanceId, ...args);
  await vi.waitFor(() => expect(read(window)).toEqual(expected));
});

test("a widget's position and size are saved when it stops moving, also for its type", async () => {
  const { main, open } = await startWidgetDesk();
  const { window, record } = await open();
  await vi.runAllTimersAsync();
  const patched = vi.spyOn(main.widgets, 'applyWindowPatch');
  for (let x = 1; x <= 10; x += 1) window.setBounds({ x: x * 10, y: 50 });
  window.setBounds({ width: 600, height: 500 });
  await vi.advanceTimersByTimeAsync(99);
  expect(patched).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(patched).toHaveBeenCalledTimes(2);
  const place = { position: { x: 100, y: 50 }, size: { width: 600, height: 500 } };
  expect(record()).toMatchObject(place);
  expect(main.widgets.types.get()[0]).toMatchObject(place);

  window.maximize();
  await vi.runAllTimersAsync();
  expect(record()).toMatchObject(place);
});

test('a window docks when it is dropped at an edge, and undocks when it is dragged away', async () => {
  const dockSettings = { left: { bounds: { left: 100 }, width: 500 } };
  const { open } = await startWidgetDesk([{ allowAutoDock: true, dockSettings }]);
  const { window, record } = await open();
  window.setBounds({ x: 300, y: 200, width: 400, height: 300 });
  await vi.runAllTimersAsync();
  window.setBounds({ x: 115, y: 200 });
  await vi.runAllTimersAsync();
  expect(placeOf(window)).toEqual([100, 0, 500, 1032]);
  expect(record()).toMatchObject({ dockedSide: 'left', position: { x: 100, y: 0 } });
  window.setBounds({ x: 150, y: 0 });
  await vi.runAllTimersAsync();
  expect(record()?.dockedSide).toBe('left');
  window.setBounds({ x: 151, y: 0 });
  await vi.runAllTimersAsync();
  expect(placeOf(window)).toEqual([115, 200, 400, 300]);
  expect(record()).toMatchObject({ position: { x: 115, y: 200 }, size: { width: 400, height: 300 } });
  expect([record()?.dockedSide, record()?.preState]).toEqual([undefined, undefined]);
});

test('a widget window opens maximized, docked or full screen as its record says', async () => {
  const { open } = await startWidgetDesk([
    { type: 'large', isMaximized: true, dockedSide: 'left' },
    { type: 'docked', dockedSide: 'right' },
    { type: 'overlay', fullscreen: 'preferred', transparent: true, isMaximized: true, dockedSide: 'left' },
    { type: 'wide', lockAspectRatio: true, defaultSize: { width: 600, height: 300 } },
  ]);
  const [large, docked, overlay, wide] = [
    await open('large'),
    await open('docked'),
    await open('overlay'),
    await open('wide'),
  ];
  expect([large.window.isMaximized(), placeOf(large.window)]).toEqual([true, [0, 0, 1920, 1032]]);
  expect(placeOf(docked.window)).toEqual([1280, 0, 640, 1032]);
  expect([overlay.window.isMaximized(), placeOf(overlay.window)]).toEqual([false, [0, 0, 1920, 1080]]);
  expect([overlay.window.frame, overlay.window.traits().resizable]).toEqual([false, false]);
  expect(wide.window.traits().aspectRatio).toBe(2);
});

test.each([
  ['darwin', undefined, undefined, 'floating', 80],
  ['darwin', 'high', undefined, 'floating', 85],
  ['darwin', 'menu', undefined, 'floating', 90],
  ['win32', undefined, 0, 'screen-saver', 300],
  ['win32', 'menu', undefined, 'screen-saver', 500],
  ['win32', 'menu', 7, 'screen-saver', 7],
] as const)(
  'on %s, a widget with the level %s (relative level %s) stays on top',
  async (platform, alwaysOnTopLevel, relativeLevel, name, relative) => {
    const { main, open } = await startWidgetDesk([{ alwaysOnTopLevel }], {}, { platform });
    const { instanceId, window } = await open();
    main.windows.setAlwaysOnTop(instanceId, { alwaysOnTop: true, relativeLevel });
    expect(window.traits()).toMatchObject({ level: { name, relative }, visibleOnFullScreen: platform === 'darwin' });
    main.windows.setAlwaysOnTop(instanceId, { alwaysOnTop: false });
    expect(window.traits()).toMatchObject({ level: { name: 'normal' }, visibleOnFullScreen: false });
  },
);

test('widget windows follow the hub to another display in a cascade, and only the last one gets the focus', async () => {
  const { desktop, main, open, moved, moveHubTo } = await startWidgetDesk([
    {},
    { type: 'overlay', fullscreen: 'preferred' },
  ]);
  const hubWindow = await main.createHubWindow({ show: false });
  const [one, other] = [await open(), await open()];
  await open('overlay');
  moveHubTo(desktop.displays.primary());
  expect(moved).toEqual([
    [expect.objectContaining({ window: hubWindow })],
    [
      { window: one.window, x: 760, y: 316, skipFocus: true },
      { window: other.window, x: 810, y: 366, skipFocus: false },
    ],
  ]);
});

function placeOf(window: ShellWindow): number[] {
  const { x, y, width, height } = window.bounds();
  return [x, y, width, height];
}
