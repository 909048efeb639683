import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { WidgetTypeRecord } from '#hub';
import type { Display, Platform, ShellWindow } from '#platform/shell';
import type { BrowserShellOptions } from '#platform/shell/browser';
import { startWidgetDesk } from '../../../hub/desktop/widget-desk.fixture.ts';
import { createGovernance } from '../governance/index.ts';
import { sendWindowEvent } from '../window-events.ts';
import { WidgetWindowConfigurator, type WidgetWindowNotices } from './index.ts';

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  vi.stubEnv('DIST', '/suite/dist-deskhost');
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
});

const types: readonly Partial<WidgetTypeRecord>[] = [
  { defaultSize: { width: 500, height: 400 } },
  { type: 'coins', name: 'Coins', defaultSize: { width: 400, height: 400 } },
  { type: 'curtain', fullscreen: 'preferred', transparent: true },
];

async function start(shellOptions: BrowserShellOptions = {}) {
  const desk = await startWidgetDesk(types, {}, shellOptions);
  const { main, desktop } = desk;
  const rights = { kind: 'menu', origins: ['file:'] };
  const menuWindow = await main.createHubWindow({ bounds: desktop.displays.primary().workArea, page: { rights } });
  await menuWindow.page.load('file:///menu.html');
  const noticed: string[] = [];
  const notices = new Proxy({} as WidgetWindowNotices, {
    get: (_, name: string) => () => noticed.push(name.replace('handleWidget', '')),
  });
  const configurator = new WidgetWindowConfigurator({
    widgetHub: main,
    menuWindow,
    governance: createGovernance(),
    notices,
    sendEvent: (...event) => sendWindowEvent(menuWindow, ...event),
  });
  onTestFinished(() => configurator.end());
  return { ...desk, menuWindow, menuPage: desktop.simulate.page(menuWindow.page), noticed, configurator };
}

test('a widget opens in the middle of the menu’s display, and the next one beside it if there is room', async () => {
  const { open } = await start();
  const first = await open();
  expect(placeOf(first.window)).toEqual([710, 316, 500, 400]);
  first.window.setBounds({ x: 1200, y: 100 });
  const second = await open();
  expect(placeOf(second.window)).toEqual([1230, 130, 500, 400]);
  expect(placeOf((await open('coins')).window)).toEqual([760, 316, 400, 400]);
  second.window.setBounds({ x: 1400 });
  expect(placeOf((await open()).window)).toEqual([710, 316, 500, 400]);
});

test('an overlay fills the work area of its display, and follows changes of the display and the hub', async () => {
  const displays = [
    { width: 1000, height: 800 },
    { width: 1200, height: 900 },
  ];
  const { desktop, open, moveHubTo } = await start({ displays });
  const { window } = await open('curtain');
  const change = (kind: 'resize' | 'remove', { id }: Display) =>
    desktop.simulate.person({ type: 'displays', change: { kind, id, size: { width: 1100, height: 600 } } });
  expect(placeOf(window)).toEqual([0, 0, 1000, 752]);
  change('resize', desktop.displays.primary());
  expect(placeOf(window)).toEqual([0, 0, 1100, 552]);
  const second = desktop.displays.all()[1]!;
  moveHubTo(second);
  expect(window.bounds()).toEqual(second.workArea);
  change('remove', second);
  expect(placeOf(window)).toEqual([0, 0, 1100, 552]);
});

test('new and open widget windows get their titles from the menu’s page', async () => {
  const { desktop, open, menuPage } = await start();
  const { window } = await open();
  const widgetPage = desktop.simulate.page(window.views()[0]!);
  widgetPage.send('message-interface-ready');
  for (let round = 0; round < 2; round += 1) menuPage.send('message-interface-ready');
  const requests = menuPage.heard.filter(({ channel }) => channel === 'localization-channel');
  expect(requests.map(({ args }) => args)).toEqual([['{"msg":"localization-request","data":[]}']]);
  menuPage.send('localization-response', { dice: 'Würfel', coins: '' });
  const titles = [window, (await open()).window, (await open('coins')).window].map((shown) => shown.traits().title);
  expect(titles).toEqual(['Würfel', 'Würfel', 'Coins']);
});

test.each<[Platform, string[], string[], string[]]>([
  ['win32', ['LayerChanged'], ['LayerChanged'], []],
  ['darwin', ['LayerChanged', 'Focused'], ['LayerChanged', 'RestoreRequested', 'Opening'], ['Focused']],
])('on %s, the menu gets the events of a widget’s window', async (platform, onFocus, onRestore, afterRestore) => {
  const { open, noticed, menuWindow } = await start({ platform });
  const heard = () => noticed.splice(0);
  const { window } = await open();
  expect(heard().slice(0, 2)).toEqual(['LayerChanged', 'Opening']);
  menuWindow.focus();
  window.focus();
  expect(heard()).toEqual(onFocus);
  window.minimize();
  expect(heard()).toEqual(['Minimized']);
  window.restore();
  expect(heard()).toEqual([...onRestore, ...afterRestore, ...onFocus]);
  await vi.runAllTimersAsync();
  expect(window.isFocused()).toBe(true);
  window.close();
  expect(heard()).toEqual(['Closed']);
});

test('an overlay gets the focus when the menu window closes, but not if another tool was opened from it', async () => {
  const { open, menuWindow } = await start({ platform: 'win32' });
  const { window } = await open('curtain');
  const dice = (await open()).window;
  const goFor = async (tool: ShellWindow) => {
    menuWindow.minimize();
    tool.focus();
    await vi.advanceTimersByTimeAsync(50);
  };
  await goFor(dice);
  expect(window.isFocused()).toBe(true);

  await open('curtain');
  menuWindow.restore();
  menuWindow.focus();
  await goFor(dice);
  expect(dice.isFocused()).toBe(true);
});

test('arrow keys move the focus in a widget like Tab does, but not in an overlay', async () => {
  const { desktop, open } = await start();
  const key = { code: '', alt: false, control: false, meta: false, shift: false, repeat: false };
  for (const [type, expected] of [
    ['dice', 1],
    ['curtain', 0],
  ] as const) {
    const { window } = await open(type);
    await vi.runAllTimersAsync();
    const view = window.views()[0]!;
    const injected = vi.spyOn(view, 'injectTab');
    desktop.simulate.page(view).report({ type: 'key', input: { ...key, type: 'keyDown', key: 'ArrowLeft' } });
    expect(injected).toHaveBeenCalledTimes(expected);
  }
});

test('a configurator that has ended ignores messages from the menu’s page', async () => {
  const { open, menuPage, configurator } = await start();
  const { window } = await open();
  configurator.end();
  menuPage.send('message-interface-ready');
  menuPage.send('localization-response', { dice: 'Würfel' });
  expect([menuPage.heard.filter(({ channel }) => channel === 'localization-channel'), window.traits().title]).toEqual([
    [],
    'dice',
  ]);
});

function placeOf(window: ShellWindow): number[] {
  const { x, y, width, height } = window.bounds();
  return [x, y, width, height];
}
