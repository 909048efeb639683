import type { IncomingMessage } from 'node:http';
import type { ServiceHost } from '../service-addresses.ts';
import { refuse } from './answers.ts';

/** A request, with its complete body. */
export interface Call extends ServiceHost {
  method: string;
  url: URL;
  headers: Readonly<Record<string, string | undefined>>;
  /** In the order of the header. A name may come twice, from cookies of two domains. */
  cookies: readonly (readonly [name: string, value: string])[];
  body: string;
}

const maxBodySize = 16 * 1024 * 1024;

export async function readCall(request: IncomingMessage, host: ServiceHost): Promise<Call> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of request as AsyncIterable<Buffer>) {
    size += chunk.length;
    if (size > maxBodySize) throw new Error('The request is too large');
    chunks.push(chunk);
  }
  return {
    ...host,
    method: request.method ?? 'GET',
    url: new URL(request.url ?? '/', `http://${request.headers.host}`),
    headers: headersOf(request),
    cookies: readCookies(request.headers.cookie),
    body: Buffer.concat(chunks).toString('utf8'),
  };
}

export function headersOf({ headers }: IncomingMessage): Record<string, string | undefined> {
  return Object.fromEntries(Object.entries(headers).map(([name, value]) => [name, value?.toString()]));
}

/** Returns the fields of a form; none if the body isn't a form. */
export function formOf(call: Call): URLSearchParams {
  const isForm = call.headers['content-type']?.startsWith('application/x-www-form-urlencoded');
  return new URLSearchParams(isForm ? call.body : '');
}

export function jsonOf(call: Call): Record<string, unknown> {
  try {
    const value = JSON.parse(call.body);
    if (typeof value === 'object' && value !== null && !Array.isArray(value)) return value;
  } catch {
    // A body that can't be parsed is refused below.
  }
  return refuse(400, 'quilvane.request.invalid', 'The body is not a JSON object');
}

export function cookiesNamed(call: Pick<Call, 'cookies'>, name: string): readonly string[] {
  return call.cookies.filter(([each]) => each === name).map(([, value]) => value);
}

export function readCookies(header = ''): [string, string][] {
  return header
    .split(';')
    .map((pair) => pair.trim())
    .filter(Boolean)
    .map((pair) => {
      const at = pair.indexOf('=');
      return at < 0 ? ['', pair] : [pair.slice(0, at), pair.slice(at + 1)];
    });
}
