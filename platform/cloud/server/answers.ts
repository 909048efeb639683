import type { Markup } from '../web/markup.ts';

export interface Answer {
  status: number;
  headers?: Readonly<Record<string, string | readonly string[]>>;
  body?: string | Uint8Array;
}

/** Ends the work on a request with this answer. */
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

/** A file of the cloud that is the same for everybody. */
export function asset(type: string, body: string): Answer {
  return { status: 200, headers: { 'Content-Type': `${type}; charset=utf-8`, 'Cache-Control': 'no-cache' }, body };
}

/** After a form was sent the browser must fetch the next page, not send the form again: hence 303. */
export function redirect(address: string, cookies: readonly string[] = []): Answer {
  return { status: 303, headers: { Location: address, 'Cache-Control': 'no-store', 'Set-Cookie': cookies } };
}

export function problem(status: number, errorCode: string, message: string): Answer {
  return json({ errorCode, message }, status);
}

export function refuse(status: number, errorCode: string, message: string): never {
  throw new Refusal(problem(status, errorCode, message));
}

/** An address with more in its query. */
export function withQuery(address: string, query: Readonly<Record<string, string | undefined>>): string {
  const given = Object.entries(query).filter((entry): entry is [string, string] => entry[1] !== undefined);
  return `${address}${address.includes('?') ? '&' : '?'}${new URLSearchParams(given)}`;
}
