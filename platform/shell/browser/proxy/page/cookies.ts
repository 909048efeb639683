import { shellPath } from '#platform/shell/wire';

/**
 * Replaces `document.cookie` in a page from outside. Its cookies are stored in the main process, because the browser
 * would store them under the wrong name. Reading and writing both block, as in a browser: a written cookie must be
 * there when the page's next request is sent.
 */
export function proxyCookies(): void {
  const path = () => `${shellPath}cookie?at=${encodeURIComponent(location.pathname)}`;
  Object.defineProperty(document, 'cookie', {
    configurable: true,
    get: () => ask('GET', path()) ?? '',
    set: (text: unknown) => {
      // A page that is being closed can't send blocking requests any more.
      if (ask('POST', path(), String(text)) === undefined) navigator.sendBeacon(path(), String(text));
    },
  });
  Reflect.deleteProperty(Window.prototype, 'cookieStore');
  Reflect.deleteProperty(window, 'cookieStore');
  Object.defineProperty(navigator, 'cookieEnabled', { value: true, configurable: true });
}

function ask(method: string, path: string, body?: string): string | undefined {
  const request = new XMLHttpRequest();
  try {
    request.open(method, path, false);
    request.send(body);
    return request.status === 200 ? request.responseText : undefined;
  } catch {
    return undefined;
  }
}
