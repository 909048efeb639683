// @vitest-environment jsdom

import { afterEach, beforeEach, expect, test } from 'vitest';
import type { BridgedWindow } from '#bridge';
import { installBridge } from '#bridge/page';
import { Emitter } from '#common';
import type { PageHost } from '#platform/shell';

const own = { ...console };
let exposed: Required<BridgedWindow>;
let sent: unknown[][];
let logged: string[];
let listeners: Emitter<Record<string, [payload: unknown]>>;

beforeEach(() => {
  exposed = {} as Required<BridgedWindow>;
  sent = [];
  logged = [];
  listeners = new Emitter();
  Object.assign(console, { log() {}, info() {}, warn() {}, error() {}, debug() {} });
});
afterEach(() => void Object.assign(console, own));

function openPage(args: string[], platform: PageHost['platform'] = 'darwin'): void {
  installBridge({
    platform,
    args: ['/program', ...args],
    processId: 20,
    send: (...message) => void sent.push(message),
    call: async (...message) => message,
    listen: (channel, listener) => listeners.on(channel, listener),
    expose: (name, api) => void Object.assign(exposed, { [name]: api }),
    log: (level, text) => void logged.push(`${level} ${text}`),
  });
}

function tell(channel: string, payload: unknown): void {
  listeners.emit(channel, payload);
}

/** Operations that pages outside this repository use, too, so none may be removed or renamed. */
const usedElsewhere = `
  onReadyToShow messageInterfaceReady enableEvents disableEvents
  minimize quit openAboutWindow openExternalLink
  openProfileLink togglePanelSettings featureFlagInterfaceReady closeMenu
  onMenuStateChange menuCloseAnimationComplete setWidgetFocusPending setWindowEventHandlingState
  signin setEnvironment openNewWidget openEngagementWidget
  getWidgetMessages getWidgetWindowIds updateSpinnerSecureStorage ztScreenPickerClose
  ztSourceItemClick ztOfflineTryAgain allowWhiteboardWindowClose whiteboardCloseReceived
  toggleFullscreen openZTExternalLink onAnnotateStateChange openAnnotate
  openAnnotateMiniBar closeAnnotate closeMiniBar startAnnotateScreenCapture
  annotateScreenCaptureFinished ensureScreenRecordingPermission localizationData getSignInStatus
  registerInterest getEnvironment secureStorageAction getProcessPlatform
  isAppInstalled getWidgetConfig saveWhiteboardFile readWhiteboardFile
  deleteWhiteboardFile saveProjectCode readProjectCode deleteProjectCode
  getNetworkStatus getFullscreenStatus openScreenCapturePermissionWindow annotateScreenCaptureCopyToClipboard
  updatePanelAppPerferenceToServer getPanelAppPreferenceFromServer useMenuListener useLocalizationListener
  useWidgetListener useSignInStatusListener useWhiteboardCloseListener logUtil
  getProcessArguments trackTelemetryEvent
`
  .trim()
  .split(/\s+/);

test.each([
  ['the hub window', ['--widget-hub=true'], 'darwin', ['qvnMessaging', 'qvnPresenter']],
  ['any other page', [], 'darwin', ['qvnMessaging', 'deskhostWidget']],
  ['a page on Windows', [], 'win32', ['qvnMessaging', 'deskhostWidget', 'qvnInkNative']],
] as const)('the bridge gives %s the right objects', (_, args, platform, objects) => {
  openPage([...args], platform);
  expect(Object.keys(exposed)).toEqual(['qvnTelemetryApiKey', 'deskhost', ...objects]);
  expect(Object.keys(exposed.deskhost)).toEqual(expect.arrayContaining(usedElsewhere));
});

test('operations send, call and listen on their channels', async () => {
  openPage([]);
  exposed.deskhost.openExternalLink('main', 'https://a.example');
  expect(sent).toEqual([['open-external-link', 'main', 'https://a.example']]);
  expect(await exposed.deskhost.secureStorageAction('MENU LAYOUT', 'READ', '')).toEqual([
    'secure-storage-action',
    'MENU LAYOUT',
    'READ',
    '',
  ]);
  const heard: unknown[] = [];
  const remove = exposed.deskhost.useMenuListener((payload: unknown) => heard.push(payload));
  tell('menu-channel', 'one');
  remove();
  remove();
  tell('menu-channel', 'two');
  expect(heard).toEqual(['one']);
});

test.each([
  ['with padding', btoa('{"name":"Dés"}')],
  ['without padding', btoa('{"name":"Dés"}').replace(/=+$/, '')],
])("the widget's instance record is read from Base64 %s", (_, text) => {
  // `btoa` encodes Latin-1, so the record is converted to UTF-8 first.
  const utf8 = btoa(String.fromCharCode(...new TextEncoder().encode(atob(text))));
  openPage([`--config=${text.endsWith('=') ? utf8 : utf8.replace(/=+$/, '')}`, '--channel=dice-1']);
  expect(exposed.deskhostWidget).toMatchObject({ channelId: 'dice-1', config: { name: 'Dés' } });
});

test('an unreadable instance record is ignored', () => {
  openPage(['--config=%%']);
  expect(exposed.deskhostWidget.config).toBeUndefined();
});

test('widget messages reach only the listeners of their channel', () => {
  openPage([]);
  const heard: unknown[] = [];
  exposed.deskhostWidget.addMessageListener('a', (message: unknown) => heard.push(message));
  tell('widget-channel', { channel: 'a', message: 1 });
  tell('widget-channel', { channel: 'b', message: 2 });
  expect(heard).toEqual([1]);
});

test('log lines of the main process include both process ids', () => {
  openPage([]);
  tell('console-channel', JSON.stringify({ msg: 'warn', data: 'careful', pid: 10 }));
  expect(logged.at(-1)).toMatch(/^warn .* \[warn\] \[10\/20\] careful$/);
});

test('a custom title bar is added only with its flag', () => {
  openPage(['--custom-window-titlebar-title=Timer']);
  dispatchEvent(new Event('DOMContentLoaded'));
  expect(document.body.children).toHaveLength(0);
  openPage(['--custom-window-titlebar', '--custom-window-titlebar-title=Timer']);
  dispatchEvent(new Event('DOMContentLoaded'));
  expect(document.body.firstElementChild?.textContent).toBe('Timer');
  expect(document.body.children).toHaveLength(2);
});
