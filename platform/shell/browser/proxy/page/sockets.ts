/*
 * Replaces the page's `WebSocket` so that sockets to outside addresses connect through the proxy,
 * while their `url` still reports the real address.
 */
import { proxyAddress } from '#platform/shell/wire';
import { externalAddress } from './external-address.ts';

export function proxySockets(proxyPrefix: string): void {
  const Original = window.WebSocket;
  window.WebSocket = class WebSocket extends Original {
    constructor(address: string | URL, protocols?: string | string[]) {
      const url = externalAddress(address);
      // Turns `http:` into `ws:` and `https:` into `wss:`.
      if (url) url.protocol = url.protocol.replace('http', 'ws');
      super(url ? proxyAddress(url, location, proxyPrefix, true) : address, protocols);
      if (url) Object.defineProperty(this, 'url', { value: url.href });
    }
  };
}
