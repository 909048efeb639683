import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { Deskhost } from '#bridge';
import { AppMessageType, type HostMessage } from '#common';
import { catalogFamily, type Formatter } from '#i18n';
import { flag, type MicroApp, optional, record, repairBy, text } from '#webcommon';
import type { DesktopHost } from '../host/index.ts';
import { SharedRecord } from '../record/index.ts';
import { DesktopStart } from './desktop-start.ts';

interface Settings {
  lists: string;
  loud?: boolean;
  /** Not inherited by new windows. */
  unfinished?: string;
}

const app: MicroApp<Settings> = {
  name: 'Spinner',
  mirrorKey: 'open-wheels',
  texts: catalogFamily({ english: {}, languages: ['en'], files: {} }),
  buildDefaults: () => ({ lists: 'defaults', loud: true }),
  repair: (stored) =>
    repairBy(
      record<Settings>(
        { lists: (value) => value as string, loud: flag(true), unfinished: optional(text('')) },
        stored as Settings,
      ),
      stored,
    ),
  inherit: ({ unfinished, ...opener }, copy) => ({ ...opener, lists: copy?.lists ?? opener.lists }),
  write: (bridge, patch, counts) => bridge.updateSpinnerSecureStorage(patch, !counts),
};

/** The simulated cloud: its response, and the requests that it got. */
let server: Server;
let answer: { status: number; body?: unknown } | 'silence';
const asked: string[] = [];
const written: Settings[] = [];

beforeAll(async () => {
  server = createServer(async (request, response) => {
    const chunks: Buffer[] = [];
    for await (const chunk of request) chunks.push(chunk);
    const { operationName, variables } = JSON.parse(Buffer.concat(chunks).toString());
    asked.push(operationName);
    if (operationName === 'updatePanelAppPreference') written.push(variables.jsonData);
    else if (answer === 'silence') return;
    const { status, body } = answer === 'silence' ? { status: 200, body: {} } : answer;
    response.writeHead(status).end(JSON.stringify(body ?? { data: { [operationName]: null } }));
  }).listen(0, '127.0.0.1');
  await new Promise((resolve) => server.once('listening', resolve));
});
afterAll(() => void server.close().closeAllConnections());

beforeEach(() => {
  vi.spyOn(globalThis, 'fetch');
  for (const method of ['log', 'error'] as const) vi.spyOn(console, method).mockImplementation(() => {});
  // Shortens the timeout, and only when the cloud doesn't respond.
  vi.spyOn(AbortSignal, 'timeout').mockImplementation(() => {
    const abort = new AbortController();
    if (answer === 'silence') setTimeout(() => abort.abort(new DOMException('late', 'TimeoutError')), 100);
    return abort.signal;
  });
  answer = { status: 200 };
  asked.length = 0;
  written.length = 0;
});
afterEach(() => void vi.restoreAllMocks());

interface Surroundings {
  signedIn?: boolean;
  /** The contents of the engagement record, or a text to return instead. */
  stored?: object | string;
  mirror?: Record<number, Settings>;
  triggerWindowId?: number;
  offline?: boolean;
  localeFirst?: boolean;
  brokenBridge?: boolean;
  /** How many reads of the record fail first. */
  failedReads?: number;
}

/**
 * Starts a window with the id 3 and sends it its host's messages. Returns its settings and its messages to the host.
 */
async function start(around: Surroundings) {
  const said: string[] = [];
  const updates: { patch: Record<string, unknown>; skipCount: boolean }[] = [];
  const { signedIn = true, stored = 'FILE NOT FOUND', mirror = {}, triggerWindowId, localeFirst = true } = around;
  let tell = (_: HostMessage) => {};
  let failures = around.failedReads ?? 0;
  const port = around.offline ? 1 : (server.address() as AddressInfo).port;
  const bridge = {
    getSignInStatus: async () => ({ signedIn }),
    getWidgetConfig: async () => {
      if (around.brokenBridge) throw new Error('broken');
      return { QUILVANE_API_DOMAIN: `http://127.0.0.1:${port}`, QUILVANE_API_KEY: 'key' };
    },
    getWidgetWindowIds: () => {
      const ids = () =>
        tell({
          type: AppMessageType.GetWindowIds,
          windowId: 3,
          triggerWindowId,
          idList: triggerWindowId ? [triggerWindowId, 3] : [3],
        });
      localeFirst ? setTimeout(ids, 10) : ids();
    },
    secureStorageAction: async () =>
      failures-- > 0 ? 'EBUSY: resource busy' : typeof stored === 'string' ? stored : JSON.stringify(stored),
    updateSpinnerSecureStorage: (patch: string, skipCount: boolean) =>
      updates.push({ patch: JSON.parse(patch), skipCount }),
  } as unknown as Deskhost;
  const items = new Map([['open-wheels', JSON.stringify(mirror)]]);
  const storage = {
    getItem: (key: string) => items.get(key) ?? null,
    setItem: (key: string, text: string) => items.set(key, text),
  } as unknown as Storage;
  const host = {
    kind: 'QTS',
    version: '1.2.3',
    bridge,
    storage: new SharedRecord(app, bridge, storage),
    messages: {
      send: (type: AppMessageType) => {
        said.push(type);
        if (type === AppMessageType.AppLocale) setTimeout(() => tell({ type, locale: 'en' }), localeFirst ? 0 : 20);
      },
      listen: (listener: typeof tell) => {
        tell = listener;
      },
    },
  } as unknown as DesktopHost<Settings>;

  const starting = new DesktopStart(app, host);
  await starting.begin();
  if (around.brokenBridge) return { said };
  await expect.poll(() => starting.state.getState().currentLang).toBe('en');
  const [settings] = await Promise.all([starting.restore({} as Formatter), starting.restore({} as Formatter)]);
  // The app doesn't wait for what it writes to the cloud. Without this, the next test would see it.
  await Promise.allSettled(vi.mocked(fetch).mock.results.map(({ value }) => value));
  const mirrored = () => JSON.parse(items.get('open-wheels')!);
  return { settings, said: said.filter((type) => type !== AppMessageType.AppLocale), mirrored, host, updates, tell };
}

const inCloud = (json: unknown) => ({ status: 200, body: { data: { getPanelAppPreference: { json } } } });
const own = { lists: 'own' };
const opener = { lists: 'opener' };
const copy = { lists: 'copy', loud: false };

test.each<[string, Surroundings, string]>([
  [
    'its own settings after a reload',
    { stored: { spinner: { 3: own } }, mirror: { 1: opener }, triggerWindowId: 1 },
    'own',
  ],
  [
    'its own settings, of which damaged ones are repaired',
    { stored: { spinner: { 3: { ...own, loud: 'yes' } } } },
    'own',
  ],
  ['the settings of the window that opened it', { mirror: { 1: opener }, triggerWindowId: 1 }, 'opener'],
  [
    'the settings of the window that opened it, even if that has just closed',
    { stored: { spinner: { 1: opener } }, triggerWindowId: 1 },
    'opener',
  ],
  ['the settings from the cloud, if the window that opened it left none', { triggerWindowId: 1 }, 'cloud'],
  ['the settings from the cloud, if the local ones can’t be read', { stored: 'EACCES' }, 'cloud'],
  ['the settings from the cloud, not those of an earlier window with the same id', { mirror: { 3: own } }, 'cloud'],
  [
    'the settings of the window that opened it, also offline',
    { offline: true, mirror: { 1: opener }, triggerWindowId: 1 },
    'opener',
  ],
  [
    'the current lists of all windows',
    { mirror: { 1: opener }, triggerWindowId: 1, stored: { spinnerLocalOnly: copy } },
    'copy',
  ],
  ['the local copy while offline', { offline: true, stored: { spinnerLocalOnly: copy } }, 'copy'],
  [
    'the local copy while signed out, even if another program locks the file for a moment',
    { signedIn: false, stored: { spinnerLocalOnly: copy }, failedReads: 2 },
    'copy',
  ],
  ['the local copy while signed out', { signedIn: false, stored: { spinner: {}, spinnerLocalOnly: copy } }, 'copy'],
  [
    'default settings, if offline without a local copy',
    { offline: true, stored: { spinnerLocalOnly: {} } },
    'defaults',
  ],
])('a window opens with %s', async (_, around, lists) => {
  for (const localeFirst of [true, false]) {
    answer = inCloud(JSON.stringify({ lists: 'cloud', loud: false }));
    const { settings, said } = await start({ ...around, localeFirst });
    expect(settings).toEqual({ lists, loud: expect.any(Boolean) });
    expect(said).toEqual([]);
  }
  expect(written).toEqual([]);
});

test('an unfinished list stays in its window after a reload, and isn’t passed on to new windows', async () => {
  const record = { 1: { ...opener, unfinished: 'a list' } };
  expect((await start({ mirror: record, triggerWindowId: 1 })).settings).not.toHaveProperty('unfinished');
  const reloaded = await start({ stored: { spinner: { 3: record[1] } } });
  expect(reloaded.settings).toHaveProperty('unfinished', 'a list');
});

test('without settings in the cloud, a window opens with the defaults and uploads them', async () => {
  const { settings } = await start({});
  expect(settings).toEqual({ lists: 'defaults', loud: true });
  expect(written).toEqual([
    expect.objectContaining({
      lists: 'defaults',
      _platform: 'QTS',
      _version: '1.2.3',
      _createdTime: expect.any(Number),
    }),
  ]);
});

test.each([
  [
    'older settings',
    { lists: 'cloud', loud: true, _updatedTime: 5, spinnerList: [{ id: 1, list_name: '7a' }] },
    ['7b', '7a'],
  ],
  ['no settings', undefined, ['7b']],
  ['invalid data', [1, 2], ['7b']],
])('lists that aren’t uploaded yet are kept when the cloud returns %s', async (_, json, names) => {
  answer = inCloud(json);
  const lists = [{ id: 2, list_name: '7b', last_accessed_date: 9, last_modified_date: 9 }];
  const { settings } = await start({ stored: { spinnerLocalOnly: { ...copy, _updatedTime: 9, spinnerList: lists } } });
  expect(settings?.lists).toBe('copy');
  expect((settings as { spinnerList?: typeof lists }).spinnerList?.map(({ list_name }) => list_name)).toEqual(names);
  expect(written).toEqual([]);
});

test('damaged settings from the cloud are repaired and uploaded with their old date', async () => {
  answer = inCloud({ lists: 'cloud', loud: 'yes', later: 1, _updatedTime: 7 });
  const { settings } = await start({});
  expect(settings).toEqual({ lists: 'cloud', loud: true, later: 1, _updatedTime: 7 });
  await expect.poll(() => written).toHaveLength(1);
  // The repair must not get a newer date, or it would override her changes on another computer.
  expect(written[0]).toHaveProperty('_updatedTime', 7);
  expect(written[0]).not.toHaveProperty('_createdTime');
});

test('invalid data in the cloud isn’t overwritten', async () => {
  answer = inCloud([1, 2]);
  expect((await start({})).settings?.lists).toBe('defaults');
  expect(written).toEqual([]);
});

test.each<[string, typeof answer, string, number]>([
  ['errors and no data', { status: 200, body: { data: null, errors: [{ message: 'busy' }] } }, 'qvn.v1.authError', 1],
  ['status 503', { status: 503 }, 'qvn.v1.authError', 1],
  ['status 400 twice', { status: 400 }, 'qvn.v1.authError', 2],
  ['two timeouts', 'silence', 'qvn.v1.authError', 2],
  ['status 401', { status: 401 }, 'qvn.v1.authTimeout', 1],
])('after %s from the cloud, the host gets an error and nothing is written', async (_, given, message, tries) => {
  answer = given;
  const { settings, said } = await start({});
  expect([settings, said]).toEqual([undefined, [message]]);
  expect(asked).toEqual(Array(tries).fill('getPanelAppPreference'));
});

test.each<[string, typeof answer]>([
  ['status 503', { status: 503 }],
  ['an HTML page', { status: 200, body: '<html>' }],
  ['two timeouts', 'silence'],
])(
  'after %s from the cloud, a window opens with the local copy, and nothing is written to the cloud',
  async (_, given) => {
    answer = given;
    const { settings, said, host, updates } = await start({ stored: { spinnerLocalOnly: copy } });
    expect([settings, said, written]).toEqual([copy, [], []]);
    // The main process uploads the change when the cloud can be read again.
    host!.storage.update({ loud: true });
    expect(updates).toMatchObject([{ patch: { spinner: { 3: { loud: true } } } }]);
  },
);

test('an expired session requires a new sign-in, even if there is a local copy', async () => {
  answer = { status: 401 };
  expect((await start({ stored: { spinnerLocalOnly: copy } })).said).toEqual(['qvn.v1.authTimeout']);
});

test('if the main process can’t be reached, the host gets an error message', async () => {
  expect((await start({ brokenBridge: true })).said).toEqual(['qvn.v1.authError']);
});

test('a change gets the newest date, even if the computer’s clock is slow', async () => {
  const tomorrow = Date.now() + 86_400_000;
  const { host, updates } = await start({ stored: { spinner: { 3: { ...own, _updatedTime: tomorrow } } } });
  host!.storage.update({ loud: true });
  expect(updates).toMatchObject([{ patch: { spinner: { 3: { _updatedTime: tomorrow + 1 } } } }]);
});

test('a change is stored with its window, and after a sign-out in the local copy', async () => {
  const { host, updates, tell, mirrored } = await start({ mirror: { 1: opener, 2: own }, triggerWindowId: 1 });
  host!.storage.update({ loud: true });
  tell!({ type: AppMessageType.UserSignInStatus, signInStatus: 'sign-out' });
  host!.storage.update({ loud: false }, { counts: false });
  const entry = (loud: boolean) => ({ ...opener, loud, _updatedTime: expect.any(Number) });
  expect(updates).toEqual([
    { patch: { updatedAt: expect.any(String), spinner: { 3: entry(true) } }, skipCount: false },
    { patch: { updatedAt: expect.any(String), spinnerLocalOnly: entry(false) }, skipCount: true },
  ]);
  expect(mirrored!()).toEqual({ 1: opener, 3: entry(false) });
});
