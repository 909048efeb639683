/*
 * Repeats a page's handshake with the real server and joins the two sockets once that agrees.
 * `openTunnel` rejects if the connection fails or the server answers without an upgrade. Nothing
 * has been written to the page's socket by then, so the caller can still answer there.
 */
import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { keepCookies, prepare, send, type UpstreamRequest } from './upstream-request.ts';

/** Connects a page's WebSocket to the real server. After the handshake the bytes are passed on unchanged. */
export async function openTunnel(upstream: UpstreamRequest, socket: Duplex, head: Buffer): Promise<void> {
  const outgoing = await prepare(upstream);
  if ('redirect' in outgoing) throw new Error('A socket follows no redirect');
  const headers = { ...outgoing.headers, Connection: 'Upgrade', Upgrade: 'websocket' };
  const sent = send({ ...outgoing, headers });
  await new Promise<void>((resolve, reject) => {
    // The page may close before the server has responded. A socket reports that only while it is being read.
    const onLeft = () => sent.destroy(new Error('The page has left'));
    socket.resume().on('end', onLeft).on('close', onLeft);
    sent.on('error', reject);
    sent.on('response', (answer) => {
      answer.resume();
      reject(new Error(`The server answered ${answer.statusCode} instead of opening a socket`));
    });
    sent.on('upgrade', (answer: IncomingMessage, real: Duplex, realHead: Buffer) => {
      // The loop below takes over: from now on, either side closes the other.
      socket.off('end', onLeft).off('close', onLeft);
      keepCookies(upstream, answer);
      socket.write(answerHead(answer));
      // Both heads are bytes that arrived along with the handshake. They have to be written before
      // the pipes start, or later data would overtake them.
      socket.write(realHead);
      real.write(head);
      real.pipe(socket).pipe(real);
      for (const [one, other] of [
        [real, socket],
        [socket, real],
      ] as const) {
        one.on('error', () => other.destroy()).on('close', () => other.destroy());
      }
      resolve();
    });
    sent.end();
  });
}

function answerHead({ rawHeaders }: IncomingMessage): string {
  const lines = ['HTTP/1.1 101 Switching Protocols'];
  // `rawHeaders` alternates names and values, so each even index is a name. Cookies are left out
  // because `keepCookies` takes care of them.
  for (let index = 0; index < rawHeaders.length; index += 2) {
    const name = rawHeaders[index]!;
    if (name.toLowerCase() !== 'set-cookie') lines.push(`${name}: ${rawHeaders[index + 1]}`);
  }
  return `${lines.join('\r\n')}\r\n\r\n`;
}
