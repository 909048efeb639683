/*
 * Runs a WebSocket server and wraps each accepted socket in a peer connection, which it announces
 * through an `accept` event. The returned listener closes over a set of the connections that
 * haven't closed yet, so that closing it ends them along with the server. The address it
 * advertises combines the port really bound with the given host, or with a network address of this
 * machine if the host is a wildcard.
 */
import { once } from 'node:events';
import type { AddressInfo, Socket } from 'node:net';
import { type NetworkInterfaceInfo, networkInterfaces } from 'node:os';
import { WebSocketServer } from 'ws';
import { Emitter } from '#common';
import { startHeartbeat } from './heartbeat.ts';
import type { HeartbeatOptions, LinkOptions, ListenAddress, PeerConnection, PeerListener } from './peer-connection.ts';
import { DEFAULT_MAX_PAYLOAD_BYTES, WsPeerConnection } from './ws-peer-connection.ts';
import { WsPeerTransport } from './ws-peer-transport.ts';

/** Connects to other hubs over WebSocket, and accepts their connections. */
export class ServerWsPeerTransport extends WsPeerTransport {
  override async listen(
    { port = 0, host = '0.0.0.0' }: ListenAddress = {},
    options: LinkOptions & HeartbeatOptions = {},
  ): Promise<PeerListener> {
    const { maxPayloadBytes = DEFAULT_MAX_PAYLOAD_BYTES, pingIntervalMs } = options;
    const server = new WebSocketServer({ host, port, maxPayload: maxPayloadBytes });
    // A failed bind makes `once` reject, and `listen` with it. Only later errors reach the logging
    // handler below.
    await once(server, 'listening');
    server.on('error', (error) => console.error('widget-remote: listener error', error));

    const connections = new Set<PeerConnection>();
    const events = new Emitter<{ accept: [connection: PeerConnection] }>(
      (name) => `widget-remote: error in ${name} handler`,
    );
    server.on('connection', (socket, request) => {
      (request.socket as Socket).setNoDelay(true);
      startHeartbeat(socket, pingIntervalMs);
      const connection = new WsPeerConnection(socket, maxPayloadBytes);
      connections.add(connection);
      connection.onClose(() => connections.delete(connection));
      events.emit('accept', connection);
    });

    // With port 0 the system chooses a free port, so the address needs the bound port, not the
    // argument.
    const bound = (server.address() as AddressInfo).port;
    const shownHost = host === '0.0.0.0' || host === '::' ? lanAddress(networkInterfaces()) : host;
    return {
      address: `ws://${shownHost}:${bound}`,
      onAccept: (handler) => events.on('accept', handler),
      close() {
        // Closing the server only stops new connections, so the accepted ones are closed one by
        // one.
        for (const connection of connections) connection.close();
        connections.clear();
        server.close();
      },
    };
  }
}

/** Returns the address at which other machines can most likely reach this one. */
export function lanAddress(interfaces: NodeJS.Dict<NetworkInterfaceInfo[]>): string {
  const found = Object.entries(interfaces).flatMap(([name, infos = []]) =>
    infos.filter(({ family, internal }) => family === 'IPv4' && !internal).map(({ address }) => ({ name, address })),
  );
  // If `docker0` is listed before `eth0`, the address of `eth0` is still returned. Without a
  // matching name the first address found is used, and without any address the loopback one.
  return (found.find(({ name }) => /^(en|eth|wl)/.test(name)) ?? found[0])?.address ?? '127.0.0.1';
}
