import { toBase64 } from '#common';
import type { Bytes } from './envelope.ts';

/** The alphabet that tokens use. Texts have one character per byte. */
export function encodeBase64Url(value: string | Bytes): string {
  const text = typeof value === 'string' ? btoa(value) : toBase64(value);
  return text.replaceAll('+', '-').replaceAll('/', '_').replace(/=+$/, '');
}

/** Throws on what is not base64url. */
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
