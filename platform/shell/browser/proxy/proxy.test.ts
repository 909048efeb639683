/*
 * Tests the proxy from end to end: pages are loaded from a real HTTP server into a real browser,
 * and the tests compare what a page sees with what the server was asked. One server and one
 * desktop serve the whole run. `afterEach` destroys the windows and brings the server back up, but
 * the list of requests and the cookies carry over from test to test. So tests look up the latest
 * request by its path, and take back the hooks and the offline state that they set on shared
 * objects.
 */
import { createServer, type IncomingHttpHeaders, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { gzipSync } from 'node:zlib';
import type { Frame } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { WebSocketServer } from 'ws';
import type { ShellWindow, ViewOptions } from '#platform/shell';
import { type OnScreen, openOnScreen } from '../browser.fixture.ts';
import { eventually } from '../polling.fixture.ts';

/** Two real servers on this machine, which are different sites: `app.localhost` and `api.elsewhere.localhost`. */
class RealServers {
  /**
   * Grows in order of arrival and is never emptied. Preflights are in it, too, and socket
   * handshakes under the host `socket`.
   */
  readonly asked: { host: string; path: string; method: string; headers: IncomingHttpHeaders }[] = [];
  readonly #server: Server;
  /**
   * While this is true, HTTP requests are cut off without an answer and aren't recorded.
   */
  isDown = false;

  constructor() {
    this.#server = createServer((request, response) => {
      if (this.isDown) return request.destroy();
      const { method = '', url: path = '/' } = request;
      // All hosts share one port, so only the `Host` header tells them apart: `app.localhost:4000`
      // becomes `app.localhost`.
      const host = request.headers.host?.split(':')[0] ?? '';
      this.asked.push({ host, path, method, headers: request.headers });
      const [status, headers, body] = this.#answer(host, path, request.headers);
      // A preflight gets the headers of the real answer, because they carry the permissions that
      // the browser asks for. A 204 has no body, so Node leaves that out.
      response.writeHead(method === 'OPTIONS' ? 204 : status, headers).end(body);
    });
    const sockets = new WebSocketServer({ server: this.#server });
    sockets.on('connection', (socket, request) => {
      this.asked.push({ host: 'socket', path: request.url ?? '', method: 'GET', headers: request.headers });
      // Echoes each message in the form in which it came. Without the flag, text would go back as
      // binary, because `data` is a buffer either way.
      socket.on('message', (data, isBinary) => socket.send(data, { binary: isBinary }));
    });
  }

  async start(): Promise<void> {
    // With port 0 the system picks a free port, so `at` works only once this has resolved.
    await new Promise<void>((resolve) => this.#server.listen(0, '127.0.0.1', resolve));
  }

  end(): void {
    this.#server.close();
    // `close` only refuses new connections. Those that the browser keeps alive would hold the
    // server open.
    this.#server.closeAllConnections();
  }

  at(host: string, path = '/'): string {
    return `http://${host}:${(this.#server.address() as AddressInfo).port}${path}`;
  }

  /**
   * Takes the latest match, because several tests ask for the same path. The query counts as part
   * of it: `/dot.svg` doesn't find `/dot.svg?styled`.
   */
  last(path: string) {
    return this.asked.findLast((request) => request.path === path);
  }

  /**
   * Chooses the answer by the path. The host matters only for the strategy of `/keeper.js` and for
   * the heading of the fallback page, so every path exists on every host.
   */
  #answer(
    host: string,
    path: string,
    headers: IncomingHttpHeaders,
  ): [number, Record<string, string | string[]>, string | Buffer] {
    const html = { 'Content-Type': 'text/html; charset=utf-8' };
    if (path === '/page') {
      // `first` is filled in while the page is still being parsed, so it shows whether the bridge
      // was there before the page's own first script. Its last entry is true only if the page sees
      // itself as the top one.
      const page = `<!doctype html><title>Outside</title>
        <script>window.first = [typeof bridge, document.cookie, parent === window]</script>
        <link rel="stylesheet" href="${this.at('api.elsewhere.localhost', '/style.css')}">
        <img src="${this.at('api.elsewhere.localhost', '/dot.svg')}"><a href="${this.at('api.elsewhere.localhost', '/next')}">next</a>`;
      // Whatever isn't listed is blocked by `default-src 'none'`. The tests that fetch or open
      // sockets from this page need `connect-src *`.
      const policy = `default-src 'none'; script-src 'unsafe-inline' 'self'; img-src *; style-src *; connect-src *; form-action *`;
      // Scripts can see `seen` but not `secret`, while requests carry both. That is how the tests
      // tell the two views of the cookies apart.
      const cookies = ['seen=1; Path=/', 'secret=2; HttpOnly; Path=/'];
      return [
        200,
        { ...html, 'Content-Encoding': 'gzip', 'Content-Security-Policy': policy, 'Set-Cookie': cookies },
        gzipSync(page),
      ];
    }
    // The width of 7 is what a test reads to know that the picture has really been decoded.
    if (path === '/dot.svg')
      return [
        200,
        { 'Content-Type': 'image/svg+xml' },
        '<svg xmlns="http://www.w3.org/2000/svg" width="7" height="7"/>',
      ];
    // A path in a style sheet is resolved against the address of the sheet, not of the page. The
    // query sets this request apart from that of the `<img>`.
    if (path === '/style.css')
      return [200, { 'Content-Type': 'text/css' }, 'body { color: rgb(1, 2, 3); background: url(/dot.svg?styled) }'];
    // The star lets any origin read the answer, but browsers don't accept it for a request with
    // credentials. The body tells which `Origin` the server received.
    if (path === '/open') return [200, { 'Access-Control-Allow-Origin': '*' }, `open to ${headers.origin}`];
    // Names the asking origin instead of a star, as a request with credentials needs. A page can
    // read `X-Told` only because it is listed as exposed.
    if (path === '/mine') {
      const allowed = {
        'Access-Control-Allow-Origin': headers.origin ?? '',
        'Access-Control-Allow-Credentials': 'true',
      };
      return [
        200,
        {
          ...allowed,
          'Access-Control-Allow-Headers': 'x-key',
          'Access-Control-Expose-Headers': 'x-told',
          'X-Told': '1',
        },
        'mine',
      ];
    }
    if (path === '/keeping') {
      // The title goes from `new` to `kept` once the worker is active, or to the text of the
      // error, so a test can wait for it and shows the reason if it fails.
      const script =
        "navigator.serviceWorker.register('/keeper.js').then(() => navigator.serviceWorker.ready).then(() => { document.title = 'kept' }).catch((error) => { document.title = String(error) })";
      return [200, html, `<!doctype html><title>new</title><script>window.first = typeof bridge; ${script}</script>`];
    }
    if (path === '/keeper.js') {
      // `addAll` fails as a whole if one of the four requests fails, and then the worker isn't
      // installed. `skipWaiting` activates it without waiting for open pages to close.
      const keep =
        "event.waitUntil(caches.open('1').then((cache) => cache.addAll(['/keeping', '/1', '/2', '/3'])).then(() => skipWaiting()))";
      const kept = 'caches.match(event.request)';
      // On `newest.localhost` the worker asks the network, stores a copy of the answer and uses
      // the cache only if the fetch fails. On other hosts it asks the network only for what isn't
      // in the cache. The answer is cloned because a body can be read only once.
      const find =
        host === 'newest.localhost'
          ? `event.respondWith(fetch(event.request).then((answer) => { event.waitUntil(store(event.request, answer.clone())); return answer }).catch(() => ${kept}))`
          : `event.respondWith(${kept}.then((kept) => kept ?? fetch(event.request)))`;
      // Answers every address that contains `permission` itself. A test uses this to check that a
      // page's own worker can't make up the shell's decisions.
      const forge = "event.request.url.includes('permission') ? event.respondWith(new Response('forged'))";
      const store = "const store = (request, answer) => caches.open('1').then((cache) => cache.put(request, answer));";
      const script = `${store} oninstall = (event) => ${keep}; onactivate = () => clients.claim(); onfetch = (event) => ${forge} : ${find}`;
      return [200, { 'Content-Type': 'text/javascript' }, script];
    }
    if (path === '/only-self') return [200, { ...html, 'X-Frame-Options': 'SAMEORIGIN' }, '<h1>shown'];
    if (path === '/only-app') {
      const policy = `default-src *; frame-ancestors ${this.at('app.localhost', '')}`;
      return [200, { ...html, 'Content-Security-Policy': policy }, '<h1>shown'];
    }
    if (path === '/broken') return [503, html, '<h1>broken'];
    if (path === '/to-suite') return [302, { Location: 'suite://token?code=7' }, ''];
    if (path === '/to-page') return [302, { Location: this.at('app.localhost', '/page') }, ''];
    // Any other path is a page titled after itself: `/next` has the title `next`. It has no CORS
    // headers, which is why another origin can't read `/closed`.
    return [200, html, `<title>${path.slice(1)}</title><h1>${host}`];
  }
}

const real = new RealServers();
let desktop: OnScreen;
beforeAll(async () => {
  await real.start();
  desktop = await openOnScreen({ 'index.html': '<title>Own</title>' });
  desktop.shell.application.registerScheme('suite');
}, 60_000);
afterAll(async () => {
  // `desktop` is unset if the setup failed before it was assigned. The server has to end even
  // then.
  await desktop?.end();
  real.end();
});
afterEach(() => {
  real.isDown = false;
  // Also lets the test of the system browser expect an empty list of windows.
  for (const window of desktop.shell.windows.all()) window.destroy();
});

/**
 * Loads an address in a new window and returns its frame for scripts and the window for the
 * shell's side. `page` is spread last, so a test can replace the default bridge. The frame is
 * looked up after the load, when it shows the requested page.
 */
async function open(address: string, page: ViewOptions = {}): Promise<[Frame, ShellWindow]> {
  const window = desktop.shell.windows.create({ page: { bridge: desktop.bridge, ...page } });
  await window.page.load(address);
  return [await desktop.frameOf(window.page), window];
}

test('an external page has its bridge, cookies, styles and pictures', async () => {
  const [frame, window] = await open(real.at('app.localhost', '/page'));
  expect(await frame.evaluate('first')).toEqual(['object', 'seen=1', true]);
  expect(window.page.url()).toBe(real.at('app.localhost', '/page'));
  await eventually(() => frame.evaluate('document.images[0].naturalWidth')).toBe(7);
  expect(await frame.evaluate('getComputedStyle(document.body).color')).toBe('rgb(1, 2, 3)');
  await eventually(() => real.last('/dot.svg?styled')).toBeDefined();
  // The picture is on another origin, so the browser's default policy cuts the referrer down to
  // the origin: `/page` is missing from it.
  expect(real.last('/dot.svg')?.headers).toMatchObject({ referer: real.at('app.localhost') });
  // No page started this load, which is what `none` stands for.
  expect(real.last('/page')?.headers).toMatchObject({ 'sec-fetch-site': 'none', 'sec-fetch-dest': 'document' });
  expect(real.last('/page')?.headers['user-agent']).toContain('QuilvaneTessaro/');

  await frame.evaluate('document.cookie = "theme=dark; path=/"; fetch("/plain")');
  // The request has the cookie that the script has just set as well as the one that the script
  // can't read.
  await eventually(() => real.last('/plain')?.headers.cookie).toBe('seen=1; secret=2; theme=dark');
  const stored = await desktop.shell.sessions.default.cookies.get({ url: real.at('app.localhost'), name: 'secret' });
  expect(stored).toMatchObject([{ value: '2', httpOnly: true }]);
});

test.each(['outside', 'own'])('the target server decides what an %s page can read', async (whose) => {
  const [frame] = await open(
    whose === 'own' ? `file://${desktop.file('index.html')}` : real.at('app.localhost', '/page'),
  );
  // A page from a file has an opaque origin, which is sent as `null`. Otherwise the slash at the
  // end of the address is cut off, since an origin has none.
  const origin = whose === 'own' ? 'null' : real.at('app.localhost').slice(0, -1);
  const api = (path: string) => real.at('api.elsewhere.localhost', path);
  // Runs the script as the body of an async function in the page. A failure comes back as the name
  // of the error, so a read that the browser blocks gives `TypeError`.
  const read = (script: string) => frame.evaluate(`(async () => { ${script} })().catch((error) => error.name)`);
  // `r.url` has to be the real address, although the request went to a local one.
  expect(await read(`const r = await fetch('${api('/open')}'); return [r.url, await r.text()]`)).toEqual([
    api('/open'),
    `open to ${origin}`,
  ]);
  // The same address as above fails with credentials, because the server answers with a star.
  expect(await read(`return (await fetch('${api('/open')}', { credentials: 'include' })).text()`)).toBe('TypeError');
  expect(await read(`return (await fetch('${api('/closed')}')).text()`)).toBe('TypeError');
  // The `x-key` header makes the browser send a preflight first, so this passes only if the
  // server's answer to `OPTIONS` gets through as well.
  expect(
    await read(`const r = await fetch('${api('/mine')}', { method: 'POST', body: 'x', headers: { 'x-key': 'k' }, credentials: 'include' });
      return [r.status, r.headers.get('x-told'), await r.text()]`),
  ).toEqual([200, '1', 'mine']);
  // `withCredentials` changes after `open`, so `send` has to open the request a second time and
  // set `x-key` again. The check of the last `/mine` request below would fail if the header got
  // lost on the way.
  expect(
    await read(`const x = new XMLHttpRequest(); x.open('GET', '${api('/mine')}'); x.withCredentials = true; x.setRequestHeader('x-key', 'k');
      await new Promise((done) => { x.onloadend = done; x.send(); }); return [x.responseURL, x.responseText]`),
  ).toEqual([api('/mine'), 'mine']);
  expect(real.last('/mine')?.headers).toMatchObject({ origin, 'x-key': 'k' });
  // The `false` makes the request synchronous, which the service worker can't handle, so it takes
  // the other way through the patched `open`.
  expect(
    await read(`const x = new XMLHttpRequest(); x.open('GET', '${api('/open')}', false); x.send(); return x.status`),
  ).toBe(200);
  expect(
    await read(`const s = new WebSocket('${api('/chat').replace('http', 'ws')}');
      return new Promise((done) => { s.onopen = () => s.send('hi'); s.onmessage = ({ data }) => done([s.url, data]); s.onerror = () => done('error') })`),
  ).toEqual([api('/chat').replace('http', 'ws'), 'hi']);
  expect(real.last('/chat')?.headers.origin).toBe(origin);
});

test('links and redirects work, and addresses of a registered scheme go to the suite', async () => {
  const [frame, window] = await open(real.at('app.localhost', '/page'), { partition: 'persist:board' });
  const heard: string[] = [];
  desktop.shell.application.on('second-instance', (argv) => heard.push(argv.at(-1) ?? ''));
  window.page.on('redirect', (event, url) => {
    heard.push(`redirect ${url}`);
    // Only the redirect to `/page` is stopped. The one to `suite:` goes on, so it is heard twice:
    // first as a redirect, then as the last argument of `second-instance`.
    if (url.endsWith('/page')) event.prevent();
  });
  const loaded = () => new Promise<string>((resolve) => window.page.once('load-finished', resolve));
  // Listens before the click, or the event could be missed.
  const next = loaded();
  await frame.click('a');
  expect(await next).toBe(real.at('api.elsewhere.localhost', '/next'));
  // The registrable domains are `app.localhost` and `elsewhere.localhost`, so the two hosts are
  // different sites in spite of their common ending.
  expect(real.last('/next')?.headers).toMatchObject({
    'sec-fetch-site': 'cross-site',
    referer: real.at('app.localhost'),
  });

  const there = await desktop.frameOf(window.page);
  expect(await there.evaluate('document.referrer')).toBe(real.at('app.localhost'));
  await there.evaluate(`void (location.href = '${real.at('api.elsewhere.localhost', '/to-suite')}')`);
  await eventually(() => heard).toEqual(['redirect suite://token?code=7', 'suite://token?code=7']);
  // An address that goes to the suite leaves the page where it was.
  expect(await there.evaluate('document.title')).toBe('next');
  // Preventing a redirect makes the load that led to it fail.
  await expect(window.page.load(real.at('api.elsewhere.localhost', '/to-page'))).rejects.toThrow('ERR_ABORTED');
  expect(heard.at(-1)).toBe(`redirect ${real.at('app.localhost', '/page')}`);
});

test('request hooks can redirect requests and change their headers, also asynchronously', async () => {
  const [frame, window] = await open(`file://${desktop.file('index.html')}`);
  const session = desktop.shell.sessions.default;
  const seen: unknown[] = [];
  // The hooks are set on the default session, which later tests use too, so they are removed at
  // the end.
  const removers = [
    session.beforeRequest((request) => {
      seen.push([request.url, request.kind, request.topUrl, request.pageId]);
      return request.url.endsWith('/old') ? { redirect: real.at('api.elsewhere.localhost', '/open') } : undefined;
    }),
    session.beforeHeaders(async (_request, headers) => {
      // The delay shows that the request waits for the hook: without that, the server would get it
      // without the new headers.
      await new Promise((resolve) => setTimeout(resolve, 20));
      return { ...headers, Authorization: 'Bearer 1', Cookie: 'x=1' };
    }),
  ];
  expect(
    await frame.evaluate(`fetch('${real.at('api.elsewhere.localhost', '/old')}').then((r) => r.text())`),
  ).toContain('open');
  // The hook sees the address from before its own redirect, along with the page that asked.
  expect(seen[0]).toEqual([real.at('api.elsewhere.localhost', '/old'), 'other', window.page.url(), window.page.id]);
  expect(real.last('/open')?.headers).toMatchObject({ authorization: 'Bearer 1', cookie: 'x=1' });
  for (const remove of removers) remove();
});

test("a page can be loaded with a referrer and extra headers, which aren't sent to other servers", async () => {
  const { page } = desktop.shell.windows.create({});
  await desktop.shell.sessions.default.cookies.set({ url: real.at('device.localhost'), name: 'id', value: '2' });
  const headers = { Cookie: 'x-device-id=1', 'X-Extra': 'yes' };
  await page.load(real.at('device.localhost', '/to-page'), { referrer: 'https://dice.example/', headers });
  // The given `Cookie` header doesn't replace the stored cookie but is put in front of it.
  expect(real.last('/to-page')?.headers).toMatchObject({
    cookie: 'x-device-id=1; id=2',
    'x-extra': 'yes',
    referer: 'https://dice.example/',
  });
  expect(page.url()).toBe(real.at('app.localhost', '/page'));
  expect(await page.run('document.referrer')).toBe('https://dice.example/');
  // The redirect leads from `device.localhost` to `app.localhost`. The referrer goes along, while
  // the extra header and the cookies stay behind.
  expect(real.last('/page')?.headers['x-extra']).toBeUndefined();
  expect(real.last('/page')?.headers.cookie).not.toContain('device');
});

test('loading an unreachable address fails with the reason', async () => {
  const { page } = desktop.shell.windows.create({});
  // Nothing is expected to listen on port 1, so the connection is refused at once.
  await expect(page.load('http://127.0.0.1:1/')).rejects.toThrow('ERR_CONNECTION_REFUSED');
  await expect(page.load('file:///etc/passwd')).rejects.toThrow('ERR_INVALID_URL');
  await expect(page.load('no address')).rejects.toThrow('ERR_INVALID_URL');
  desktop.shell.simulate.online(false);
  await expect(page.load(real.at('app.localhost', '/page'))).rejects.toThrow('ERR_INTERNET_DISCONNECTED');
  // The switch belongs to the shared desktop, so it has to be turned back on for the load below
  // and for later tests.
  desktop.shell.simulate.online(true);
  await page.load(real.at('app.localhost', '/again'));
  expect(page.title()).toBe('again');
});

test('the error page of a server loads, too, and its status is reported', async () => {
  const { page } = desktop.shell.windows.create({});
  const statuses: unknown[] = [];
  page.on('navigated', (_, status) => statuses.push(status));
  // `load` resolves for a 503 as well. Only the `navigated` event tells the two pages apart.
  for (const path of ['/again', '/broken']) await page.load(real.at('app.localhost', path));
  expect(statuses).toEqual([200, 503]);
});

test('the main process decides whether a page can use the microphone and capture the screen', async () => {
  const rights = { kind: 'board', origins: [real.at('app.localhost')] };
  const [frame, window] = await open(real.at('app.localhost', '/page'), { rights });
  const session = desktop.shell.sessions.default;
  const heard: unknown[] = [];
  const removers = [
    session.onPermissionRequest((...asked) => {
      heard.push(asked);
      // Either hook refuses in its own way: this one with `false`, the one for the screen with
      // `undefined`. The page gets the same `NotAllowedError` for both.
      return false;
    }),
    session.onDisplayMediaRequest(async (request) => {
      heard.push(request);
      return undefined;
    }),
  ];
  const use = (what: string) => frame.evaluate(`navigator.mediaDevices.${what}.catch((error) => error.name)`);
  expect(await use('getUserMedia({ audio: true })')).toBe('NotAllowedError');
  expect(await use('getDisplayMedia({ video: true })')).toBe('NotAllowedError');
  const url = window.page.url();
  expect(heard).toEqual([['media', url], { pageId: window.page.id, url, audio: false, video: true }]);
  for (const remove of removers) remove();
});

test.each([
  ['app.localhost', '/only-self', 'app.localhost', true],
  ['api.elsewhere.localhost', '/only-self', 'app.localhost', false],
  ['api.elsewhere.localhost', '/only-app', 'app.localhost', true],
  ['api.elsewhere.localhost', '/only-app', 'evil.localhost', false],
])('the page %s%s decides whether %s may frame it', async (host, path, framing, isShown) => {
  // `/host` sends no policy of its own, so only the headers of the framed page decide.
  const [frame] = await open(real.at(framing, '/host'));
  await frame.evaluate(
    (address) => {
      document.body.append(Object.assign(document.createElement('iframe'), { src: address }));
    },
    real.at(host, path),
  );
  const outcome = async () => {
    const [inner] = frame.childFrames();
    // Chromium puts an error page of its own into a frame that it refuses to show.
    if (inner?.url().startsWith('chrome-error:')) return 'refused';
    // Gives `undefined` while the frame is missing or changing pages, so that `eventually` asks
    // again.
    return inner?.evaluate(() => document.querySelector('h1')?.textContent).catch(() => undefined);
  };
  await eventually(outcome).toBe(isShown ? 'shown' : 'refused');
  // These headers restrict framing only. In a window of its own, even a page that was refused
  // above is shown.
  const [own] = await open(real.at(host, path));
  expect(await own.evaluate(() => document.querySelector('h1')?.textContent)).toBe('shown');
});

test('the system browser has cookies of its own and no bridge', async () => {
  // Gives the suite a cookie for this host, which the request from the system browser must not
  // carry.
  await desktop.shell.sessions.default.cookies.set({ url: real.at('app.localhost'), name: 'mine', value: '1' });
  expect(await desktop.shell.application.openExternal(real.at('app.localhost', '/signin'))).toBe(true);
  await eventually(() => real.last('/signin')).toBeDefined();
  expect(real.last('/signin')?.headers.cookie).toBeUndefined();
  expect(desktop.shell.windows.all()).toEqual([]);
  expect(desktop.shell.desktop.foreground()).toMatchObject({ own: false });
  // A page that is still loading takes the keyboard from the address line.
  const pages = () => desktop.screen.frames().filter((frame) => frame.url().endsWith('/signin'));
  const states = () => Promise.all(pages().map((page) => page.evaluate('document.readyState')));
  // Also requires that exactly one frame shows the page.
  await eventually(states).toEqual(['complete']);
  const line = desktop.screen.getByLabel('Address', { exact: true });
  await line.fill(real.at('app.localhost', '/typed').replace('http://', ''));
  // Not awaited: the new page takes the keyboard while the key is still down, and the old one never confirms it.
  line.press('Enter').catch(() => {});
  await eventually(() => real.last('/typed')).toBeDefined();
});

test.each([
  ['keeping.localhost', 'with the cache first'],
  ['newest.localhost', 'with the network first'],
])(
  'an app with a service worker still runs offline, with its bridge: %s %s',
  async (host) => {
    const [frame, window] = await open(real.at(host, '/keeping'));
    await eventually(() => frame.evaluate('document.title')).toBe('kept');
    // A host has room for one worker per scope, so the shell's and the app's have to share this
    // registration.
    expect(await frame.evaluate('navigator.serviceWorker.getRegistrations().then((all) => all.length)')).toBe(1);
    // Compared again below: while offline, not a single request may reach the server.
    const asked = real.asked.length;
    desktop.shell.simulate.online(false);
    await window.page.load(real.at(host, '/keeping'));
    expect(await window.page.run('first')).toBe('object');
    const decision = "fetch('/.tessaro/permission?name=media').then((answer) => answer.text())";
    expect(await window.page.run(decision)).not.toBe('forged');
    // This path was never cached, so neither the cache nor the network can provide it.
    await expect(window.page.load(real.at(host, '/not-kept'))).rejects.toThrow('ERR_INTERNET_DISCONNECTED');
    desktop.shell.simulate.online(true);
    expect(real.asked.length).toBe(asked);
    // A new run of the suite has new cookies.
    await desktop.screen.context().clearCookies({ name: '__Host-tessaro', domain: new RegExp(host.split('.')[0]!) });
    real.isDown = true;
    // The browser is online again, but the server drops each request. The first load starts
    // without the removed cookie, and the second follows a load that has already dealt with that.
    for (const _ of [1, 2]) {
      await window.page.load(real.at(host, '/keeping'));
      expect(await window.page.run('first')).toBe('object');
    }
  },
  60_000,
);

test("an app keeps its service worker if the browser has lost the shell's cookie, as in a crash", async () => {
  const [frame, window] = await open(real.at('crashed.localhost', '/keeping'));
  await eventually(() => frame.evaluate('document.title')).toBe('kept');
  const findWorker = 'navigator.serviceWorker.getRegistration().then((found) => found?.active?.scriptURL ?? null)';
  const worker = await window.page.run(findWorker);
  expect(worker).toMatch(/keeper\.js$/);
  // Removes only the sign that a worker exists. The worker itself stays registered, so the shell
  // can no longer tell from the cookies that it is there.
  await desktop.screen.context().clearCookies({ name: 'tessaro-worker' });
  // A page that doesn't install the worker again.
  await window.page.load(real.at('crashed.localhost', '/plain'));
  expect(await window.page.run(findWorker)).toBe(worker);
});
