import {
  domain,
  isExternal,
  proxiedOrigin,
  proxyAddress,
  shellPath,
  takeTicket,
  unreachedHeader,
  workerHeader,
} from '#platform/shell/wire';

const worker = globalThis as unknown as ServiceWorkerGlobalScope;
const originalFetch = worker.fetch.bind(worker);

/** Events that a page's own worker has handled with `respondWith`. */
const answered = new WeakSet<FetchEvent>();

/** The browser's original requests, by the copies that a page's own worker sees. */
const originals = new WeakMap<object, Request>();

/**
 * Prepares the environment for a page's own worker, before its script runs. It sees addresses without the shell's
 * ticket, because it would never find its cached pages otherwise, and its external requests are proxied as the page's
 * are.
 */
export function wrap(): void {
  const { respondWith } = FetchEvent.prototype;
  const readRequest = Object.getOwnPropertyDescriptor(FetchEvent.prototype, 'request')!.get!;
  FetchEvent.prototype.respondWith = function (this: FetchEvent, response) {
    answered.add(this);
    respondWith.call(this, response);
  };
  // Requests to the shell, for example whether a page may use the camera, must not be handled or cached by the page's
  // own worker.
  worker.addEventListener('fetch', (event) => {
    const { pathname } = new URL(readRequest.call(event).url);
    if (pathname.startsWith(shellPath)) event.stopImmediatePropagation();
  });
  const seen = new WeakMap<FetchEvent, Request>();
  Object.defineProperty(FetchEvent.prototype, 'request', {
    get(this: FetchEvent) {
      const request = seen.get(this) ?? withoutTicket(readRequest.call(this));
      seen.set(this, request);
      return request;
    },
  });
  worker.fetch = async (input, init) => {
    const original = originals.get(input as object);
    if (original) return onlyReached(await originalFetch(original));
    const request = new Request(input, init);
    const way = await wayOf(request);
    if (way !== undefined) return fetchFor(request, way);
    // The worker may cache the response as a page, so the server must add the shell's script to it.
    request.headers.set(workerHeader, '1');
    return originalFetch(request);
  };
  Cache.prototype.add = function (this: Cache, request) {
    return this.addAll([new Request(request)]);
  };
  Cache.prototype.addAll = async function (this: Cache, wanted: Iterable<RequestInfo | URL>) {
    const requests = [...wanted].map((request) => new Request(request));
    const responses = await Promise.all(requests.map(fetchWhole));
    if (responses.some(({ ok }) => !ok)) throw new TypeError('What was to be kept could not be loaded');
    await Promise.all(requests.map((request, index) => this.put(request, responses[index]!)));
  };
}

/** Throws if the real server couldn't be reached, as `fetch` does, so that the page's own worker can use its cache. */
function onlyReached(response: Response): Response {
  if (response.headers.has(unreachedHeader)) throw new TypeError('Failed to fetch');
  return response;
}

/**
 * Fetches a response and reads it to the end, because the browser blocks a worker's third request while two responses
 * are unread.
 */
async function fetchWhole(request: Request): Promise<Response> {
  const response = await worker.fetch(request);
  await response.clone().arrayBuffer();
  return response;
}

/** Proxies the page's external requests. `alone`: the page has no worker of its own. */
export function serve(alone: boolean): void {
  if (alone) {
    worker.addEventListener('install', () => void worker.skipWaiting());
    worker.addEventListener('activate', (event) => event.waitUntil(worker.clients.claim()));
  }
  worker.addEventListener('fetch', (event) => {
    if (answered.has(event) || event.request.mode === 'navigate' || !concerns(event.request)) return;
    const { request } = event;
    event.respondWith(wayOf(request).then((way) => fetchFor(request, way ?? request.url)));
  });
}

function withoutTicket(request: Request): Request {
  const { address, ticket } = takeTicket(request.url);
  if (!ticket) return request;
  const { headers, method, referrer } = request;
  const clean = new Request(address, { headers, method, referrer, credentials: 'include', redirect: 'manual' });
  Object.defineProperty(clean, 'mode', { value: 'navigate' });
  Object.defineProperty(clean, 'destination', { value: request.destination });
  originals.set(clean, request);
  return clean;
}

/**
 * Whether to proxy a request. Requests to the page's own host go there directly, except those without cookies: the
 * server recognises the page by a cookie.
 */
function concerns({ url: address, credentials }: Request): boolean {
  const url = new URL(address);
  if (url.pathname.startsWith(shellPath)) return false;
  if (url.host === worker.location.host) return credentials === 'omit';
  return isExternal(url) || url.hostname.endsWith(`.${domain}`);
}

async function wayOf(request: Request): Promise<string | undefined> {
  if (!concerns(request)) return undefined;
  const url = realAddress(new URL(request.url));
  const own = proxiedOrigin(worker.location.hostname);
  const isOwn = own?.origin === url.origin;
  if (isOwn && request.credentials !== 'omit') return `${worker.location.origin}${url.pathname}${url.search}`;
  return proxyAddress(url, worker.location, await askProxyPrefix(), request.credentials === 'include');
}

/** Returns the real address. A style sheet from another host refers to its pictures by that host's local name. */
function realAddress(url: URL): URL {
  const outside = proxiedOrigin(url.hostname);
  return outside ? new URL(`${outside.origin}${url.pathname}${url.search}`) : url;
}

let proxyPrefix: Promise<string> | undefined;

/**
 * Requests the proxy prefix. It is cached only for a while, because the suite may restart while the browser stays open.
 */
function askProxyPrefix(): Promise<string> {
  proxyPrefix ??= originalFetch(`${shellPath}proxy-prefix`).then((response) => response.text());
  setTimeout(() => {
    proxyPrefix = undefined;
  }, 5000);
  return proxyPrefix;
}

async function fetchFor(request: Request, way: string): Promise<Response> {
  const { method, headers, credentials, cache, redirect, referrer, referrerPolicy, integrity, keepalive, signal } =
    request;
  const mode = request.mode === 'navigate' ? 'same-origin' : request.mode;
  const body = method === 'GET' || method === 'HEAD' ? undefined : await request.blob();
  const options = {
    method,
    headers,
    credentials,
    cache,
    redirect,
    referrer,
    referrerPolicy,
    integrity,
    keepalive,
    signal,
  };
  const response = await originalFetch(way, { ...options, mode, body });
  // A new response gets the address that the page requested. Opaque ones can't be copied, but their address isn't
  // visible anyway.
  if (response.type !== 'cors' && response.type !== 'basic') return response;
  const { status, statusText } = response;
  return new Response(response.body, { status, statusText, headers: response.headers });
}
