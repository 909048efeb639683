import { clientsClaim } from 'workbox-core';
import { createHandlerBoundToURL, precacheAndRoute } from 'workbox-precaching';
import { NavigationRoute, registerRoute, setDefaultHandler } from 'workbox-routing';
import { apiCache, configurationScript, images, manifest, videos } from './caches.ts';

declare const self: ServiceWorkerGlobalScope & { __WB_DISABLE_DEV_LOGS?: boolean };

/** Inserted by the build. */
declare const OFFLINE_APP: {
  name: string;
  files: { url: string; revision: string | null }[];
  /** Sounds and downloads, which no script refers to. */
  sounds: string[];
};

/**
 * Lets the Spinner and the Timer start and run without a network. A new version is activated when all pages have
 * closed.
 */
const { name, files, sounds } = OFFLINE_APP;
// In a development build the library would log every request in the page's console.
self.__WB_DISABLE_DEV_LOGS = true;
const soundCache = `${name}-audios`;
const configuration = configurationScript(name);

self.addEventListener('install', (event) => {
  event.waitUntil(caches.open(soundCache).then((cache) => cache.addAll(sounds)));
  // No page starts without this script. The first one had its contents in the document, so cache it now.
  const request = new Request('/config.js');
  const [answered, stored] = configuration.handleAll({ event, request });
  event.waitUntil(Promise.all([answered, stored]));
});
clientsClaim();
self.addEventListener('message', ({ data }) => {
  if (data?.type === 'SKIP_WAITING') void self.skipWaiting();
});

precacheAndRoute(files);
registerRoute(new NavigationRoute(createHandlerBoundToURL('/index.html'), { denylist: [/^\/_/, /\/[^/?]+\.[^/]+$/] }));

const isOwn = (url: URL) => url.origin === self.location.origin;
registerRoute(({ url }) => /\.(png|gif|jpg|jpeg|svg|ico)$/.test(url.href), images(name));
registerRoute(({ url }) => isOwn(url) && url.pathname.endsWith('.webm'), videos(name));
registerRoute(({ url }) => isOwn(url) && url.pathname.includes('config.js'), configuration);
registerRoute(({ url }) => isOwn(url) && url.pathname.includes('manifest.json'), manifest(name));

/** The last two labels of the app's host name. All of the maker's services are in this domain. */
const site = self.location.hostname.split('.').slice(-2).join('.');
registerRoute(({ url }) => url.hostname.endsWith(`.${site}`) && /graphql|identity/.test(url.pathname), apiCache(name));

setDefaultHandler(async ({ request }) => (await caches.match(request)) ?? fetch(request));
