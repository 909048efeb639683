import type { Answer } from '../server/answers.ts';
import { html, type Markup } from '../web/markup.ts';

/** The storage's errors, with the codes and messages of its protocol. */
const errors = {
  AccessDenied: [403, 'Access Denied'],
  AuthorizationHeaderMalformed: [400, 'The authorization is malformed'],
  AuthorizationQueryParametersError: [400, 'The signed address is malformed'],
  BadDigest: [400, 'The body is not what its digest says'],
  EntityTooLarge: [400, 'The object is larger than the store takes'],
  ExpiredToken: [400, 'The provided token has expired'],
  IncompleteBody: [400, 'The body ended before the number of bytes that was announced'],
  InternalError: [500, 'The store failed; try again'],
  InvalidAccessKeyId: [403, 'There is no such access key'],
  InvalidArgument: [400, 'An argument can not be understood'],
  InvalidRequest: [400, 'The request can not be understood'],
  InvalidToken: [400, 'The provided token is malformed or otherwise invalid'],
  InvalidURI: [400, 'The address can not be read'],
  KeyTooLongError: [400, 'The key is too long'],
  MethodNotAllowed: [405, 'The method is not allowed here'],
  MissingContentLength: [411, 'The length of the body is missing'],
  NoSuchBucket: [404, 'There is no such bucket'],
  NoSuchKey: [404, 'There is no such key'],
  NotImplemented: [501, 'The store can not do that'],
  RequestTimeTooSkewed: [403, 'The clocks of the request and the server are too far apart'],
  ServiceUnavailable: [503, 'Reduce your request rate'],
  SignatureDoesNotMatch: [403, 'The signature is not the one that was worked out'],
  XAmzContentSHA256Mismatch: [400, 'The body is not what the signature covers'],
} as const satisfies Record<string, readonly [status: number, message: string]>;

export type StorageErrorCode = keyof typeof errors;

export class StorageError extends Error {
  readonly code: StorageErrorCode;
  readonly details: Readonly<Record<string, string>>;

  constructor(code: StorageErrorCode, details: Readonly<Record<string, string>> = {}) {
    super(code);
    this.code = code;
    this.details = details;
  }
}

export function errorAnswer({ code, details }: Pick<StorageError, 'code' | 'details'>): Answer {
  const [status, message] = errors[code];
  return xml(html`<Error>${elements({ Code: code, Message: message, ...details })}</Error>`, status);
}

/** Returns an error response for a simulated failure with this status. */
export function errorWithStatus(status: number): Answer {
  const code = (Object.keys(errors) as StorageErrorCode[]).find((each) => errors[each][0] === status);
  return { ...errorAnswer(new StorageError(code ?? 'InternalError')), status };
}

export function xml(content: Markup, status = 200): Answer {
  const body = `<?xml version="1.0" encoding="UTF-8"?>\n${content.text}`;
  return { status, headers: { 'Content-Type': 'application/xml', 'Cache-Control': 'no-store' }, body };
}

/** Returns an XML element for each value; undefined ones are left out. */
export function elements(values: Readonly<Record<string, string | number | boolean | undefined>>): Markup[] {
  return Object.entries(values).flatMap(([name, value]) =>
    value === undefined ? [] : [html`<${name}>${String(value)}</${name}>`],
  );
}
