import { WebSocket } from 'ws';
import { startHeartbeat } from './heartbeat.ts';
import type {
  Dial,
  HeartbeatOptions,
  LinkOptions,
  PeerConnection,
  PeerListener,
  PeerTransport,
} from './peer-connection.ts';
import { WsPeerConnection } from './ws-peer-connection.ts';

const HANDSHAKE_TIMEOUT_MS = 10_000;

/** Connects to other hubs over WebSocket. */
export class WsPeerTransport implements PeerTransport {
  async connect(
    url: string,
    { maxPayloadBytes, pingIntervalMs }: LinkOptions & HeartbeatOptions = {},
  ): Promise<PeerConnection> {
    const socket = new WebSocket(url, { handshakeTimeout: HANDSHAKE_TIMEOUT_MS });
    return new Promise((resolve, reject) => {
      const fail = (message: string) => () => reject(new Error(`widget-remote: ${message}`));
      socket.on('error', fail(`failed to connect to ${url}`));
      socket.once('close', fail(`connection to ${url} closed before open`));
      // Wrap the socket at once: the host's first message may arrive together with the opening.
      socket.once('open', () => {
        startHeartbeat(socket, pingIntervalMs);
        resolve(new WsPeerConnection(socket, maxPayloadBytes));
      });
    });
  }

  async listen(): Promise<PeerListener> {
    throw new Error('widget-remote: WsPeerTransport cannot listen; use ServerWsPeerTransport');
  }
}

export interface WsUrlDialOptions extends LinkOptions {
  transport?: PeerTransport;
}

export function createWsUrlDial(url: string, { transport, maxPayloadBytes }: WsUrlDialOptions = {}): Dial {
  if (!transport && !/^wss?:\/\//i.test(url)) {
    throw new Error(
      `widget-remote: "${url}" is not a ws:// or wss:// URL; the url config dials WebSocket only - supply an explicit transport, or connect with a dial factory instead`,
    );
  }
  const dialer = transport ?? new WsPeerTransport();
  return () => dialer.connect(url, { maxPayloadBytes });
}
