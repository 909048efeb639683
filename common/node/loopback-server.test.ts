import { createServer } from 'node:http';
import { networkInterfaces } from 'node:os';
import { expect, onTestFinished, test } from 'vitest';
import { LoopbackServer, triesToListen } from '#common/node';

const hasIpv6 = Object.values(networkInterfaces()).some((all) => all?.some(({ address }) => address === '::1'));

const read = (host: string, port: number) =>
  fetch(`http://${host}:${port}/`).then(
    (answer) => answer.text(),
    () => 'nobody',
  );

test.skipIf(!hasIpv6)(
  'the server uses a port only if it is free at both loopback addresses, IPv4 and IPv6',
  async () => {
    const server = new LoopbackServer(createServer((_, response) => response.end('suite')));
    const stranger = createServer((_, response) => response.end('stranger'));
    onTestFinished(() => void stranger.close());
    const port = await server.listen(0);
    const seen = () => Promise.all([read('127.0.0.1', port), read('[::1]', port)]);
    expect(await seen()).toEqual(['suite', 'suite']);
    await server.close();
    expect(await seen()).toEqual(['nobody', 'nobody']);

    await new Promise<void>((resolve) => stranger.listen(port, '::1', resolve));
    expect(await triesToListen(server, port)).toBe(false);
    expect(await seen()).toEqual(['nobody', 'stranger']);
    stranger.closeAllConnections();
    await new Promise((resolve) => stranger.close(resolve));
    expect(await triesToListen(server, port)).toBe(true);
    expect(await seen()).toEqual(['suite', 'suite']);
    await server.close();
  },
);
