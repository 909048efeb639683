import type { IncomingMessage, ServerResponse } from 'node:http';
import { addTicket, scriptNames, shellPath } from '#platform/shell/wire';
import type { VirtualView } from '../desktop/view.ts';
import { answer } from '../server/exchange.ts';

/** The script that answers for the outside when a page asks for something: each outside host has it as its worker. */
export const workerPath = `${shellPath}worker.js`;

const javascript = { 'Content-Type': 'text/javascript; charset=utf-8', 'Service-Worker-Allowed': '/' };

/** Set by `bootPage`, and taken back by a page that finds itself without its worker. */
const workerCookie = 'tessaro-worker=1';

export function hasWorker({ headers }: IncomingMessage): boolean {
  return (headers.cookie ?? '').split('; ').includes(workerCookie);
}

/** Set with the script of a page's own worker. */
const ownWorkerCookie = 'tessaro-own-worker=1';

/** How long a page's own worker may take to bring a page that it has kept. */
const workerPatience = 8000;

/** A view whose page can't be reached has failed, unless the page's own worker brings one that it has kept. */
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
  const timer = setTimeout(() => settle(fail), workerPatience);
  const removers = (['load-started', 'navigated', 'destroyed'] as const).map((name) => view.once(name, () => settle()));
}

/**
 * The first page of a host in this browser only gets the worker going, so that not even the real page's first picture
 * passes it by. A browser that refuses workers shows the page all the same. `next` is the real page's path with a ticket.
 */
export function bootPage(response: ServerResponse, next: string): void {
  const script = `
    const ready = async () => {
      await navigator.serviceWorker.register(${JSON.stringify(workerPath)}, { scope: '/' });
      await navigator.serviceWorker.ready;
      if (navigator.serviceWorker.controller) return;
      await new Promise((resolve) => navigator.serviceWorker.addEventListener('controllerchange', resolve, { once: true }));
    };
    ready().catch(console.warn).then(() => {
      document.cookie = '${workerCookie}; path=/; max-age=31536000; samesite=strict';
      location.replace(${JSON.stringify(next).replaceAll('<', '\\u003c')} + location.hash);
    });`;
  answer(response, 200, { 'Content-Type': 'text/html; charset=utf-8' }, `<!doctype html><script>${script}</script>`);
}

/**
 * A page's own worker takes the place of this one, so it gets this one's work too, behind its own. Its script needs
 * another address than this one, which a ticket gives it without the real server hearing of it.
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
