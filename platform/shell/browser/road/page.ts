import { outsideOf, type PageSettings, takeTicket } from '#platform/shell/wire';
import { keepCookiesOutside } from './cookies.ts';
import { rerouteFetch } from './fetching.ts';
import { leadFrames } from './frames.ts';
import { watchLeaving } from './leaving.ts';
import { askForPermission } from './permissions.ts';
import { rerouteSockets } from './sockets.ts';
import { hideWorker, refuseWorkers } from './workers.ts';
import { rerouteXhr } from './xhr.ts';

/**
 * Runs before everything else in each document. From here on the page lives at its address as if it had always had it,
 * and what it asks of the outside goes through the suite's server.
 */
export function openRoad({ passage }: PageSettings): void {
  const { address, ticket } = takeTicket(location.href);
  if (ticket) history.replaceState(history.state, '', address);
  watchLeaving();
  rerouteSockets(passage);
  askForPermission();
  if (outsideOf(location.hostname)) {
    rerouteXhr(passage, (isAsync) => !isAsync);
    keepCookiesOutside();
    // The browser knows only the suite's own names.
    const referrer = document.currentScript?.dataset.referrer ?? '';
    Object.defineProperty(document, 'referrer', { value: referrer, configurable: true });
    leadFrames();
    hideWorker();
  } else {
    rerouteFetch(passage);
    rerouteXhr(passage, () => true);
    refuseWorkers();
  }
}
