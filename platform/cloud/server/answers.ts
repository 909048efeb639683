import type { Markup } from '../web/markup.ts';

export interface Answer {
  status: number;
  headers?: Readonly<Record<string, string | readonly string[]>>;
  body?: string | Uint8Array;
}

/** Thrown to end the handling of a request with this response. */
export class Refusal extends Error {
  readonly answer: Answer;

  constructor(answer: Answer) {
    super(`Refused with ${answer.status}`);
    this.answer = answer;
  }
}

export function json(value: unknown, status = 200): Answer {
  const headers = { 'Content-Type': 'application/json; charset=utf-8', 'Cache-Control': 'no-store' };
  return { status, headers, body: JSON.stringify(value) };
}

export function page(markup: Markup, status = 200, cookies: readonly string[] = []): Answer {
  const headers = { 'Content-Type': 'text/html; charset=utf-8', 'Cache-Control': 'no-store', 'Set-Cookie': cookies };
  return { status, headers, body: markup.text };
}

/** Returns a file that is the same for every user. */
export function asset(type: string, body: string): Answer {
  return { status: 200, headers: { 'Content-Type': `${type}; charset=utf-8`, 'Cache-Control': 'no-cache' }, body };
}

/**
 * Redirects with status 303, so that after a form the browser requests the next page with GET, and doesn't send the
 * form again.
 */
export function redirect(address: string, cookies: readonly string[] = []): Answer {
  return { status: 303, headers: { Location: address, 'Cache-Control': 'no-store', 'Set-Cookie': cookies } };
}

export function problem(status: number, errorCode: string, message: string): Answer {
  return json({ errorCode, message }, status);
}

export function refuse(status: number, errorCode: string, message: string): never {
  throw new Refusal(problem(status, errorCode, message));
}

/** Adds parameters to an address's query. */
export function withQuery(address: string, query: Readonly<Record<string, string | undefined>>): string {
  const given = Object.entries(query).filter((entry): entry is [string, string] => entry[1] !== undefined);
  return `${address}${address.includes('?') ? '&' : '?'}${new URLSearchParams(given)}`;
}
