/*
 * Puts a local TCP proxy in front of a server, so that a test can break or silence the connection.
 * Each accepted socket is paired with one to the real port, and bytes are copied both ways.
 */
import { once } from 'node:events';
import { type AddressInfo, connect, createServer, type Socket } from 'node:net';
import { onTestFinished } from 'vitest';

/** Creates a connection between two hubs that can be cut, and can lose data before that. */
export async function createCable(url: string) {
  const port = Number(new URL(url).port);
  const sockets = new Set<Socket>();
  const swallowed = new Set<'up' | 'down'>();
  const server = createServer((near) => {
    const far = connect(port, '127.0.0.1');
    for (const [way, from, to] of [
      ['up', near, far],
      ['down', far, near],
    ] as const) {
      sockets.add(from);
      // Swallowed bytes are lost while both sockets stay open, so neither end notices. The check
      // runs for each chunk and thus affects existing connections.
      from.on('data', (bytes) => swallowed.has(way) || to.write(bytes));
      // Without a listener, a socket error would be thrown; `close` follows and does the cleanup.
      from.on('error', () => {});
      from.on('close', () => {
        sockets.delete(from);
        to.destroy();
      });
    }
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  // The server keeps listening, so a client can reconnect, and data then flows again.
  const cut = () => {
    for (const socket of sockets) socket.destroy();
    swallowed.clear();
  };
  onTestFinished(() => {
    cut();
    server.close();
  });
  return {
    url: `ws://127.0.0.1:${(server.address() as AddressInfo).port}`,
    cut,
    swallow(...ways: ('up' | 'down')[]) {
      for (const way of ways) swallowed.add(way);
    },
  };
}
