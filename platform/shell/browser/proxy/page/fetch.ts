import { proxyAddress } from '#platform/shell/wire';
import { externalAddress } from './external-address.ts';

/**
 * Sends external requests of the suite's own pages through the proxy. A service worker could do it too, but would delay
 * their start.
 */
export function proxyFetch(proxyPrefix: string): void {
  const original = window.fetch;
  window.fetch = async (input, init) => {
    const asked = new Request(input, init);
    const url = externalAddress(asked.url);
    if (!url) return original(input, init);
    const { method, headers, credentials, cache, redirect, referrerPolicy, keepalive, signal, mode } = asked;
    const body = method === 'GET' || method === 'HEAD' ? undefined : await asked.blob();
    const options = { method, headers, credentials, cache, redirect, referrerPolicy, keepalive, signal, mode, body };
    const response = await original(proxyAddress(url, location, proxyPrefix, credentials === 'include'), options);
    return Object.defineProperty(response, 'url', { value: url.href });
  };
}
