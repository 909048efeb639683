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
 * Runs before everything else in each document. From here on the page lives at its address as if it had always had it,
 * and what it asks of the outside goes through the suite's server.
 */
export function installProxy({ proxyPrefix }: PageSettings): void {
  const { address, ticket } = takeTicket(location.href);
  if (ticket) history.replaceState(history.state, '', address);
  proxyNavigation();
  proxySockets(proxyPrefix);
  guardPermissions();
  // The browser's estimate of the network is one of the way to the suite's server, on this computer.
  Reflect.deleteProperty(Navigator.prototype, 'connection');
  if (proxiedOrigin(location.hostname)) {
    proxyXhr(proxyPrefix, (isAsync) => !isAsync);
    proxyCookies();
    // The browser knows only the suite's own names.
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
