import type { IncomingMessage, ServerResponse } from 'node:http';
import { addTicket, scriptNames, shellPath } from '#platform/shell/wire';
import type { VirtualView } from '../desktop/view.ts';
import { answer } from '../server/exchange.ts';

/** The service worker that proxies external requests. Every outside host's local name gets it. */
const workerPath = `${shellPath}worker.js`;

const javascript = { 'Content-Type': 'text/javascript; charset=utf-8', 'Service-Worker-Allowed': '/' };

/** Set by `bootPage`, and removed by a page that finds that its worker is missing. */
const workerCookie = 'tessaro-worker=1';

export function hasWorker({ headers }: IncomingMessage): boolean {
  return (headers.cookie ?? '').split('; ').includes(workerCookie);
}

/** Set when a page's own service worker is installed. */
const ownWorkerCookie = 'tessaro-own-worker=1';

/** How long a page's own worker may take to show a cached page. */
const workerTimeout = 8000;

/** Reports a load as failed, unless the page's own worker shows a cached page in time. */
export function failUnlessKept({ headers }: IncomingMessage, view: VirtualView, fail: () => void): void {
  if (!(headers.cookie ?? '').split('; ').includes(ownWorkerCookie)) {
    fail();
    return;
  }
  const settle = (then?: () => void) => {
    clearTimeout(timer);
    for (const remove of removers) remove();
    then?.();
  };
  const timer = setTimeout(() => settle(fail), workerTimeout);
  const removers = (['load-started', 'navigated', 'destroyed'] as const).map((name) => view.once(name, () => settle()));
}

/**
 * Sends a page that only installs the service worker and then loads the real page, so that the worker sees even the
 * first requests of that. If the browser refuses workers, the real page loads all the same. `next` is its path with a
 * ticket.
 *
 * A crash can take the cookie but leave the worker. That worker is kept: it may be the page's own. Also, with a debugger
 * attached, the browser sometimes never loads a page that it requests while another worker takes over.
 */
export function bootPage(response: ServerResponse, next: string): void {
  const script = `
    const ready = async () => {
      if (navigator.serviceWorker.controller) return;
      await navigator.serviceWorker.register(${JSON.stringify(workerPath)}, { scope: '/' });
      await navigator.serviceWorker.ready;
      if (navigator.serviceWorker.controller) return;
      await new Promise((resolve) => navigator.serviceWorker.addEventListener('controllerchange', resolve, { once: true }));
    };
    ready().catch(console.warn).then(() => {
      document.cookie = '${workerCookie}; path=/; max-age=31536000; samesite=strict';
      location.replace(${JSON.stringify(next).replaceAll('<', '\\u003c')} + location.hash);
    });`;
  // With this `Vary`, no worker can store it in place of the real page.
  const headers = { 'Content-Type': 'text/html; charset=utf-8', Vary: '*' };
  answer(response, 200, headers, `<!doctype html><script>${script}</script>`);
}

/**
 * Sends the script of a page's own worker, wrapped in the shell's: a host can have only one worker, so this one does
 * both jobs. Its original script is imported from the same address with a ticket added, which the real server doesn't
 * see.
 */
export function wrapWorker(response: ServerResponse, { pathname, search }: URL): void {
  const script =
    pathname === workerPath
      ? `importScripts('${workerPath}?alone'); ${scriptNames.worker}.serve(true);`
      : `importScripts('${workerPath}?with'); ${scriptNames.worker}.wrap();
         importScripts(${JSON.stringify(addTicket(pathname + search, 'none'))}); ${scriptNames.worker}.serve(false);`;
  if (pathname !== workerPath) {
    response.appendHeader('Set-Cookie', `${ownWorkerCookie}; Path=/; Max-Age=31536000; SameSite=Strict`);
  }
  answer(response, 200, javascript, script);
}
