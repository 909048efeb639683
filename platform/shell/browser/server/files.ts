import { createReadStream } from 'node:fs';
import { readFile, stat } from 'node:fs/promises';
import type { IncomingMessage, OutgoingHttpHeaders, ServerResponse } from 'node:http';
import { fileTypeOf, readRange } from '#common/node';
import { insertAtStart } from './injected-script.ts';

/** Sends a file; pages get `injectedScriptTag` at their start. Returns whether the file exists. */
export async function sendFile(
  path: string,
  request: IncomingMessage,
  response: ServerResponse,
  given: OutgoingHttpHeaders,
  injectedScriptTag?: string,
): Promise<boolean> {
  const facts = await stat(path).catch(() => undefined);
  if (!facts?.isFile()) return false;
  const type = fileTypeOf(path);
  const headers = { ...given, 'Content-Type': type, 'X-Content-Type-Options': 'nosniff' };
  if (injectedScriptTag !== undefined && type.startsWith('text/html')) {
    const page = insertAtStart(await readFile(path), injectedScriptTag);
    response.writeHead(200, { ...headers, 'Cache-Control': 'no-store', 'Content-Length': page.length }).end(page);
    return true;
  }
  const tag = `"${facts.size.toString(36)}-${facts.mtimeMs.toString(36)}"`;
  const lasting = { ...headers, ETag: tag, 'Cache-Control': 'no-cache', 'Accept-Ranges': 'bytes' };
  if (request.headers['if-none-match'] === tag) {
    response.writeHead(304, lasting).end();
    return true;
  }
  const range = readRange(request.headers.range, facts.size);
  const { start, end } = range ?? { start: 0, end: facts.size - 1 };
  const length = { 'Content-Length': end - start + 1 };
  if (range) {
    response.writeHead(206, { ...lasting, ...length, 'Content-Range': `bytes ${start}-${end}/${facts.size}` });
  } else response.writeHead(200, { ...lasting, ...length });
  if (request.method === 'HEAD' || facts.size === 0) response.end();
  else
    createReadStream(path, { start, end })
      .on('error', () => response.destroy())
      .pipe(response);
  return true;
}
