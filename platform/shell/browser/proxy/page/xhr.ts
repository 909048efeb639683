/*
 * Patches `XMLHttpRequest` so that requests which `concerns` picks, and whose address is external,
 * are opened at their proxied address. `open` records its arguments in a `WeakMap` keyed by the
 * request, `setRequestHeader` adds to that record, and `send` uses it to open the request again if
 * `withCredentials` has changed in between.
 */
import { proxyAddress } from '#platform/shell/wire';
import { externalAddress } from './external-address.ts';

interface Opened {
  url: URL;
  withCookies: boolean;
  method: string;
  rest: [isAsync: boolean, user?: string | null, password?: string | null];
  headers: [name: string, value: string][];
}

/** Sends requests through the proxy if `concerns` returns true. The service worker handles all but synchronous ones. */
export function proxyXhr(proxyPrefix: string, concerns: (isAsync: boolean) => boolean): void {
  const { open, send, setRequestHeader } = XMLHttpRequest.prototype;
  const requests = new WeakMap<XMLHttpRequest, Opened>();

  const openDetour = (request: XMLHttpRequest, { url, withCookies, method, rest }: Opened) =>
    open.call(request, method, proxyAddress(url, location, proxyPrefix, withCookies), ...rest);

  XMLHttpRequest.prototype.open = function (
    this: XMLHttpRequest,
    method: string,
    address: string | URL,
    isAsync: boolean = true,
    user?: string | null,
    password?: string | null,
  ) {
    const rest: Opened['rest'] = [isAsync, user, password];
    const url = concerns(isAsync) ? externalAddress(address) : undefined;
    // A request object can be opened again for another address, so the record and the
    // `responseURL` of its earlier use go first.
    requests.delete(this);
    Reflect.deleteProperty(this, 'responseURL');
    if (!url) {
      open.call(this, method, address, ...rest);
      return;
    }
    const opened: Opened = { url, withCookies: this.withCredentials, method, rest, headers: [] };
    requests.set(this, opened);
    openDetour(this, opened);
    // Shadows the native getter, which would show the proxied address. Like that one, it is empty
    // until an answer has begun to arrive.
    const responseURL = () => (this.readyState > XMLHttpRequest.OPENED ? url.href : '');
    Object.defineProperty(this, 'responseURL', { get: responseURL, configurable: true });
  };

  XMLHttpRequest.prototype.setRequestHeader = function (this: XMLHttpRequest, name, value) {
    setRequestHeader.call(this, name, value);
    // Recorded after the native call, which throws for an invalid name or value.
    requests.get(this)?.headers.push([name, value]);
  };

  XMLHttpRequest.prototype.send = function (this: XMLHttpRequest, body) {
    const opened = requests.get(this);
    // `withCredentials` is often set after `open`, but the proxied address depends on it.
    if (opened && opened.withCookies !== this.withCredentials) {
      opened.withCookies = this.withCredentials;
      openDetour(this, opened);
      // Opening a request again clears its headers.
      for (const [name, value] of opened.headers) setRequestHeader.call(this, name, value);
    }
    send.call(this, body);
  };
}
