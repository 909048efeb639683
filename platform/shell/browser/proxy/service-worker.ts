import type { IncomingMessage, ServerResponse } from 'node:http';
import { addTicket, scriptNames, shellPath } from '#platform/shell/wire';
import { answer } from '../server/exchange.ts';

/** The script that answers for the outside when a page asks for something: each outside host has it as its worker. */
export const workerPath = `${shellPath}worker.js`;

const javascript = { 'Content-Type': 'text/javascript; charset=utf-8', 'Service-Worker-Allowed': '/' };

/** Set by `bootPage`, and taken back by a page that finds itself without its worker. */
const workerCookie = 'tessaro-worker=1';

export function hasWorker({ headers }: IncomingMessage): boolean {
  return (headers.cookie ?? '').split('; ').includes(workerCookie);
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
  answer(response, 200, javascript, script);
}
