import { detour } from '#platform/shell/wire';
import { realOutside } from './real-address.ts';

export function rerouteSockets(passage: string): void {
  const Original = window.WebSocket;
  window.WebSocket = class WebSocket extends Original {
    constructor(address: string | URL, protocols?: string | string[]) {
      const url = realOutside(address);
      if (url) url.protocol = url.protocol.replace('http', 'ws');
      super(url ? detour(url, location, passage, true) : address, protocols);
      if (url) Object.defineProperty(this, 'url', { value: url.href });
    }
  };
}
