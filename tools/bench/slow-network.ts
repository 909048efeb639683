import { once } from 'node:events';
import { type AddressInfo, connect, createServer, type Socket } from 'node:net';

/** Passes everything on to a port of this computer. Each question and its answer together take `latency` milliseconds more. */
export async function startSlowNetwork(target: number, latency: number): Promise<{ port: number; stop(): void }> {
  const pass = (from: Socket, to: Socket) => {
    const later = (send: () => void) => setTimeout(() => to.writable && send(), latency / 2);
    from.on('data', (data) => later(() => to.write(data)));
    from.on('end', () => later(() => to.end()));
    from.on('error', () => to.destroy());
  };
  const server = createServer({ noDelay: true }, (near) => {
    const far = connect({ port: target, host: '127.0.0.1', noDelay: true });
    pass(near, far);
    pass(far, near);
  }).listen(0, '127.0.0.1');
  await once(server, 'listening');
  return { port: (server.address() as AddressInfo).port, stop: () => void server.close() };
}
