import { HostKind, runningHost } from '#webcommon';
import { appOrigin } from '#webcommon/portal';

/** Installs the service worker, so that the app also opens without a network. */
export function workOffline(): void {
  // Other programs load the page themselves. In the suite, for example, it has another origin.
  if (!('serviceWorker' in navigator) || runningHost() !== HostKind.WEB || location.origin !== appOrigin()) return;
  const register = () =>
    navigator.serviceWorker
      .register('/service-worker.js')
      .catch((error) => console.warn(`The app can't be kept in this browser: ${error}`));
  if (document.readyState === 'complete') void register();
  else window.addEventListener('load', register, { once: true });
}
