import { get, type IncomingHttpHeaders } from 'node:http';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { WebSocket } from 'ws';
import type { Sender } from '#platform/shell';
import { domain, socketPaths } from '#platform/shell/wire';
import { type OnScreen, openOnScreen } from '../browser.fixture.ts';
import '../polling.fixture.ts';

const page = (title: string) => `<!doctype html><title>${title}</title>
  <script>window.first = [typeof bridge, location.href, parent === window]</script><h1>${title}</h1>`;

let desktop: OnScreen;
beforeAll(async () => {
  const log = { info() {}, warn() {}, error() {} };
  desktop = await openOnScreen(
    {
      'index.html': page('Menu'),
      'widgets/dice/index.html': page('Dice'),
      'timer/timer-loader.html': `${page('Timer')}<iframe src="index.html"></iframe>`,
      'timer/index.html': '<script>window.first = [typeof bridge, typeof parent.bridge]</script>',
      '../secret.txt': 'secret',
    },
    { log },
  );
}, 60_000);
afterAll(() => desktop?.end());

function open(path: string, address: { query?: Record<string, string>; hash?: string } = {}) {
  const rights = { kind: 'menu', origins: ['file:'] };
  const window = desktop.shell.windows.create({ page: { rights, bridge: desktop.bridge, args: ['--channel=7'] } });
  void window.page.loadFile(desktop.file(path), address);
  return window;
}

test('a page has its bridge before its first script, and the main process sees its real address', async () => {
  const window = open('index.html', { query: { label: 'a b' }, hash: '/signin' });
  const frame = await desktop.frameOf(window.page);
  const port = new URL(desktop.shell.address()).port;
  expect(await frame.evaluate('first')).toEqual([
    'object',
    `http://pages.${domain}:${port}/index.html?label=a+b#/signin`,
    true,
  ]);
  expect(window.page.url()).toBe(`file://${desktop.file('index.html')}?label=a+b#/signin`);
  expect(window.traits().title).toBe('Menu');
  expect(await frame.evaluate('crossOriginIsolated && navigator.userAgent')).toContain('QuilvaneTessaro/');

  let heard: Sender | undefined;
  const remove = desktop.shell.channels.answer('echo', (sender, ...args) => {
    heard = sender;
    return args;
  });
  expect(await frame.evaluate('bridge.call("echo", bridge.args[1], new Uint8Array([7])).then(String)')).toBe(
    '--channel=7,7',
  );
  expect(heard).toMatchObject({ id: window.page.id, kind: 'menu', url: window.page.url() });
  remove();
  expect(await window.page.run('document.title')).toBe('Menu');
  window.destroy();
});

test('windows share storage only within one app, and a framed page can access its parent', async () => {
  const windows = [open('timer/timer-loader.html'), open('timer/timer-loader.html'), open('widgets/dice/index.html')];
  const frames = await Promise.all(windows.map((window) => desktop.frameOf(window.page)));
  await frames[0]!.evaluate('localStorage.setItem("list", "mine")');
  expect(await Promise.all(frames.map((frame) => frame.evaluate('localStorage.getItem("list")')))).toEqual([
    'mine',
    'mine',
    null,
  ]);
  expect(await frames[0]!.childFrames()[0]!.evaluate('first')).toEqual(['undefined', 'object']);
  for (const window of windows) window.destroy();
});

test('reloading the screen reloads every page, and a second tab takes over the screen', async () => {
  const window = open('index.html');
  await (await desktop.frameOf(window.page)).evaluate('window.mark = 1');
  const again = new Promise<void>((resolve) => window.page.once('load-finished', () => resolve()));
  await desktop.screen.reload();
  await again;
  expect(await window.page.run('window.mark === undefined')).toBe(true);
  const taken = new Promise<void>((resolve) => window.page.once('load-finished', () => resolve()));
  const second = await desktop.screen.context().newPage();
  await second.goto(desktop.shell.address());
  await taken;
  await desktop.screen.getByText('another tab').waitFor();
  expect(await window.page.run('1 + 1')).toBe(2);
  await second.close();
  await desktop.screen.goto(desktop.shell.address());
  window.destroy();
});

test.each([
  ['no cookie', 'pages', '/index.html', {}, 403],
  ['the screen without the secret', '', '/', {}, 403],
  ['a wrong secret', '', '/?key=AAAA', {}, 403],
  ['a foreign host name', undefined, '/', { host: 'evil.example' }, 403],
  ['the right name with another port', undefined, '/', { host: `${domain}:1` }, 403],
  ['another host’s cookie', 'pages', '/index.html', { cookie: 'dice' }, 403],
  [
    'the cookie, from a page of another app',
    'pages',
    '/index.html',
    { cookie: 'pages', 'sec-fetch-site': 'same-site' },
    403,
  ],
  [
    'the cookie, with a foreign origin',
    'pages',
    '/index.html',
    { cookie: 'pages', origin: 'https://evil.example' },
    403,
  ],
  ['the cookie alone', 'pages', '/index.html', { cookie: 'pages' }, 200],
  ['a file outside the folders', 'pages', '/..%2fsecret.txt', { cookie: 'pages' }, 404],
  ['an encoded path to the parent folder', 'pages', '/%2e%2e/secret.txt', { cookie: 'pages' }, 404],
])('the server responds with the right status to %s', async (_, app, path, headers, status) => {
  const host = app === undefined ? '' : `${app && `${app}.`}${domain}:${new URL(desktop.shell.address()).port}`;
  const cookie = 'cookie' in headers ? await cookieOf(headers.cookie as string) : undefined;
  expect((await ask(path, { host, ...headers, ...(cookie && { cookie }) })).status).toBe(status);
});

test('the one-time address opens the screen only once', async () => {
  const { host, pathname, search } = new URL(desktop.shell.oneTimeAddress());
  const visits = [await ask(pathname + search, { host }), await ask(pathname + search, { host })];
  expect(visits.map(({ status }) => status)).toEqual([200, 403]);
  expect(visits[0]?.headers['set-cookie']?.[0]).toContain('__Host-tessaro=');
});

test('a socket is refused without a cookie, with a foreign origin or with an invalid ticket', async () => {
  const { port } = new URL(desktop.shell.address());
  const host = `${domain}:${port}`;
  const cookie = await cookieOf('');
  const connect = (headers: Record<string, string>, path: string = socketPaths.screen) =>
    new Promise<string>((resolve) => {
      const socket = new WebSocket(`ws://127.0.0.1:${port}${path}`, { headers: { host, ...headers } });
      socket.on('open', () => resolve('open')).on('error', ({ message }) => resolve(message));
    });
  expect(await connect({ origin: `http://${host}` })).toContain('403');
  expect(await connect({ origin: 'https://evil.example', cookie })).toContain('403');
  expect(await connect({ origin: `http://pages.${host}`, cookie })).toContain('403');
  expect(await connect({ origin: `http://${host}`, cookie }, `${socketPaths.page}?ticket=1.1.x`)).toContain('403');
});

test("invalid messages over the screen's own socket don't end the suite", async () => {
  const window = open('index.html');
  await desktop.frameOf(window.page);
  const again = new Promise<void>((resolve) => window.page.once('load-finished', () => resolve()));
  await desktop.screen.evaluate(`(async () => {
    const socket = new WebSocket('ws://' + location.host + '${socketPaths.screen}');
    await new Promise((done) => { socket.onopen = done });
    for (const text of ['{', 'null', '{"type":"nothing"}', '{"type":"hello"}']) socket.send(text);
    socket.close();
  })()`);
  await desktop.screen.reload();
  await again;
  expect(await window.page.run('1 + 1')).toBe(2);
  window.destroy();
});

/** The browser's own cookie for one of the suite's hosts. */
async function cookieOf(app: string): Promise<string> {
  const name = app ? `${app}.${domain}` : domain;
  const cookies = await desktop.screen.context().cookies(`https://${name}/`);
  const own = cookies.find((cookie) => cookie.domain === name);
  return `${own?.name}=${own?.value}`;
}

function ask(
  path: string,
  headers: Record<string, string>,
): Promise<{ status?: number; headers: IncomingHttpHeaders }> {
  const { port } = new URL(desktop.shell.address());
  return new Promise((resolve, reject) => {
    get({ host: '127.0.0.1', port, path, headers }, (response) => {
      response.resume();
      resolve({ status: response.statusCode, headers: response.headers });
    }).on('error', reject);
  });
}
