import { appOrigin } from '#webcommon/portal';

/** Keeps the app in this browser, so that it opens without a network too. */
export function workOffline(): void {
  // Under another name the page is shown by the suite, which starts with the network or not at all.
  if (!('serviceWorker' in navigator) || location.origin !== appOrigin()) return;
  const register = () =>
    navigator.serviceWorker
      .register('/service-worker.js')
      .catch((error) => console.warn(`The app can't be kept in this browser: ${error}`));
  if (document.readyState === 'complete') void register();
  else window.addEventListener('load', register, { once: true });
}
