import { clientsClaim } from 'workbox-core';
import { createHandlerBoundToURL, precacheAndRoute } from 'workbox-precaching';
import { NavigationRoute, registerRoute, setDefaultHandler } from 'workbox-routing';
import { apiCache, configurationScript, images, manifest, videos } from './caches.ts';

declare const self: ServiceWorkerGlobalScope & { __WB_DISABLE_DEV_LOGS?: boolean };

/** Written by the build. */
declare const OFFLINE_APP: {
  name: string;
  files: { url: string; revision: string | null }[];
  /** Files that the app plays and hands out, which no script names. */
  sounds: string[];
};

/** Lets the Spinner and the Timer start and run without a network. A new version waits until all pages have closed. */
const { name, files, sounds } = OFFLINE_APP;
// In a development build the library tells the page's console of every request.
self.__WB_DISABLE_DEV_LOGS = true;
const soundCache = `${name}-audios`;
const configuration = configurationScript(name);

self.addEventListener('install', (event) => {
  event.waitUntil(caches.open(soundCache).then((cache) => cache.addAll(sounds)));
  // The page that registers this worker has loaded the script already, and without it no page starts.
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

/** The last two labels of the app's host: below it all of the maker's services stand. */
const site = self.location.hostname.split('.').slice(-2).join('.');
registerRoute(({ url }) => url.hostname.endsWith(`.${site}`) && /graphql|identity/.test(url.pathname), apiCache(name));

setDefaultHandler(async ({ request }) => (await caches.match(request)) ?? fetch(request));
