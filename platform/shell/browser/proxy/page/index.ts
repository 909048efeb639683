import { type PageSettings, proxiedOrigin, takeTicket } from '#platform/shell/wire';
import { proxyCookies } from './cookies.ts';
import { proxyFetch } from './fetch.ts';
import { proxyFrames } from './frames.ts';
import { proxyNavigation } from './navigation.ts';
import { guardPermissions } from './permissions.ts';
import { hideWorker, refuseWorkers } from './service-workers.ts';
import { proxySockets } from './sockets.ts';
import { proxyXhr } from './xhr.ts';

/**
 * Runs before everything else in each document. From then on the page sees its address without the ticket, and its
 * external requests go through the suite's server.
 */
export function installProxy({ proxyPrefix }: PageSettings): void {
  const { address, ticket } = takeTicket(location.href);
  if (ticket) history.replaceState(history.state, '', address);
  proxyNavigation();
  proxySockets(proxyPrefix);
  guardPermissions();
  // The browser would report the speed of its connection to the suite's server, on this computer.
  Reflect.deleteProperty(Navigator.prototype, 'connection');
  if (proxiedOrigin(location.hostname)) {
    proxyXhr(proxyPrefix, (isAsync) => !isAsync);
    proxyCookies();
    // The browser only knows the local address of the referring page.
    const referrer = document.currentScript?.dataset.referrer ?? '';
    Object.defineProperty(document, 'referrer', { value: referrer, configurable: true });
    proxyFrames();
    hideWorker();
  } else {
    proxyFetch(proxyPrefix);
    proxyXhr(proxyPrefix, () => true);
    refuseWorkers();
  }
}
