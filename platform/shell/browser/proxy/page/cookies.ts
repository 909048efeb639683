import { shellPath } from '#platform/shell/wire';

/**
 * The cookies of a page from outside lie in the main process, as the browser would keep them under the wrong name. Both
 * ways wait for the answer, just as a browser's own do: what a page writes must stand when its next request goes out.
 */
export function proxyCookies(): void {
  const path = () => `${shellPath}cookie?at=${encodeURIComponent(location.pathname)}`;
  Object.defineProperty(document, 'cookie', {
    configurable: true,
    get: () => ask('GET', path()) ?? '',
    set: (text: unknown) => {
      // A page that is being left may no longer wait.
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
