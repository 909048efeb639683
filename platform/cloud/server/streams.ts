import type { IncomingMessage, OutgoingHttpHeaders, ServerResponse } from 'node:http';
import type { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { Answer } from './answers.ts';

/**
 * Responds to a request whose body may still be arriving. The body is read to its end, because the client would report
 * a broken connection otherwise.
 */
export function sendBeside(
  request: IncomingMessage,
  response: ServerResponse,
  { status, headers = {}, body }: Answer,
): void {
  if (response.headersSent) {
    response.destroy();
    return;
  }
  request.resume();
  response.writeHead(status, headers as OutgoingHttpHeaders).end(body);
}

/** Responds with a stream, whose content may be larger than the memory. */
export async function sendStream(
  request: IncomingMessage,
  response: ServerResponse,
  content: Readable,
  headers: OutgoingHttpHeaders,
): Promise<void> {
  response.writeHead(200, { 'Cache-Control': 'no-store', ...headers });
  if (request.method !== 'HEAD') return pipeline(content, response);
  content.destroy();
  response.end();
}

/** Whether the client has disconnected. */
export function hasBrokenOff({ socket }: IncomingMessage): boolean {
  return socket.destroyed;
}
