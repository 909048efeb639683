import { HostKind, runningHost } from '#webcommon';
import { appOrigin } from '#webcommon/portal';

/** Keeps the app in this browser, so that it opens without a network too. */
export function workOffline(): void {
  // Other programs bring the page to life themselves, as the suite does, which shows it under another name.
  if (!('serviceWorker' in navigator) || runningHost() !== HostKind.WEB || location.origin !== appOrigin()) return;
  const register = () =>
    navigator.serviceWorker
      .register('/service-worker.js')
      .catch((error) => console.warn(`The app can't be kept in this browser: ${error}`));
  if (document.readyState === 'complete') void register();
  else window.addEventListener('load', register, { once: true });
}
