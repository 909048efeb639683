// Keeps the last board page, so the whiteboard opens without a network too.
const cacheName = 'whiteboard-1';

const files = ['/', '/apps.css', '/quilvane.svg', '/whiteboard.js'];

// One file that fails to load makes addAll reject, and the installation with it.
addEventListener('install', (event) => {
  skipWaiting();
  event.waitUntil(caches.open(cacheName).then((cache) => cache.addAll(files)));
});
addEventListener('activate', (event) => event.waitUntil(clients.claim()));
addEventListener('fetch', (event) => {
  const { request } = event;
  const isOwn = new URL(request.url).origin === location.origin;
  // Requests not answered here take the browser's usual way to the network.
  if (request.method === 'GET' && isOwn && !request.url.includes('/drive')) event.respondWith(fetchOrRemember(request));
});

async function fetchOrRemember(request) {
  const cache = await caches.open(cacheName);
  try {
    const answer = await fetch(request);
    // A body can be read only once, so the cache gets a copy.
    if (answer.ok && !answer.redirected) await cache.put(request, answer.clone());
    return answer;
  } catch (error) {
    // The exact address goes first; otherwise /?a=1 can fall back to the kept /.
    const kept = (await cache.match(request)) ?? (await cache.match(request, { ignoreSearch: true }));
    if (kept) return kept;
    throw error;
  }
}
