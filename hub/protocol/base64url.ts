import { toBase64 } from '#common';
import type { Bytes } from './envelope.ts';

/** Encodes bytes, or a text with one character per byte, as base64url, which tokens use. */
export function encodeBase64Url(value: string | Bytes): string {
  const text = typeof value === 'string' ? btoa(value) : toBase64(value);
  return text.replaceAll('+', '-').replaceAll('/', '_').replace(/=+$/, '');
}

/** Decodes a base64url text. Throws if it is invalid. */
export function decodeBase64Url(text: string): string {
  return atob(
    text
      .replaceAll('-', '+')
      .replaceAll('_', '/')
      .padEnd(Math.ceil(text.length / 4) * 4, '='),
  );
}

export function bytesOf(text: string): Bytes {
  return Uint8Array.from(text, (character) => character.charCodeAt(0));
}
