/** Records a visitor's clicks until it is stopped. The server inserts `domain` before this script. */
let stopped;

export function start(siteId) {
  stop();
  stopped = new AbortController();
  // biome-ignore lint/suspicious/noDocumentCookie: the suite's browser window has no Cookie Store API for other names.
  document.cookie = `_hjSession_${siteId}=on; Domain=${domain}; Path=/; SameSite=Lax`;
  let clicks = [];
  const send = () => {
    if (clicks.length > 0)
      navigator.sendBeacon(new URL(`/recordings?site=${siteId}`, import.meta.url), JSON.stringify(clicks));
    clicks = [];
  };
  const note = ({ clientX, clientY }) => {
    clicks.push([Math.round(clientX), Math.round(clientY)]);
    if (clicks.length >= 10) send();
  };
  document.addEventListener('click', note, { capture: true, signal: stopped.signal });
  window.addEventListener('pagehide', send, { signal: stopped.signal });
}

export function stop() {
  stopped?.abort();
}
