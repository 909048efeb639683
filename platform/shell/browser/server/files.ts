import { createReadStream } from 'node:fs';
import { readFile, stat } from 'node:fs/promises';
import type { IncomingMessage, OutgoingHttpHeaders, ServerResponse } from 'node:http';
import { extname } from 'node:path';
import { insertAtStart } from './injected-script.ts';

const types: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.map': 'application/json; charset=utf-8',
  '.txt': 'text/plain; charset=utf-8',
  '.csv': 'text/csv; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.woff': 'font/woff',
  '.woff2': 'font/woff2',
  '.ttf': 'font/ttf',
  '.otf': 'font/otf',
  '.wasm': 'application/wasm',
  '.mp3': 'audio/mpeg',
  '.wav': 'audio/wav',
  '.ogg': 'audio/ogg',
  '.m4a': 'audio/mp4',
  '.mp4': 'video/mp4',
  '.webm': 'video/webm',
  '.glb': 'model/gltf-binary',
  '.gltf': 'model/gltf+json',
};

/** Hands out a file; a page begins with `injectedScriptTag`. Answers whether there is such a file. */
export async function sendFile(
  path: string,
  request: IncomingMessage,
  response: ServerResponse,
  given: OutgoingHttpHeaders,
  injectedScriptTag?: string,
): Promise<boolean> {
  const facts = await stat(path).catch(() => undefined);
  if (!facts?.isFile()) return false;
  const type = types[extname(path).toLowerCase()] ?? 'application/octet-stream';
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

/** Players ask for parts of a sound or film. One range is answered; anything else gets the whole file. */
export function readRange(header: string | undefined, size: number): { start: number; end: number } | undefined {
  const [, from = '', to = ''] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? [];
  if (from === '' && to === '') return undefined;
  const start = from === '' ? Math.max(0, size - Number(to)) : Number(from);
  const end = from === '' || to === '' ? size - 1 : Math.min(Number(to), size - 1);
  return start <= end ? { start, end } : undefined;
}
