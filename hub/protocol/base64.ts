import type { Bytes } from './envelope.ts';

/** Few enough arguments for one call, however long the bytes are. */
const CHUNK = 8192;

export function encodeBase64(bytes: Uint8Array): string {
  return btoa(textOf(bytes));
}

export function decodeBase64(text: string): Bytes {
  return bytesOf(atob(text));
}

/** The alphabet that tokens use. Texts have one character per byte. */
export function encodeBase64Url(value: string | Uint8Array): string {
  const text = typeof value === 'string' ? value : textOf(value);
  return btoa(text).replaceAll('+', '-').replaceAll('/', '_').replace(/=+$/, '');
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
  const bytes = new Uint8Array(text.length);
  for (let index = 0; index < text.length; index += 1) bytes[index] = text.charCodeAt(index);
  return bytes;
}

function textOf(bytes: Uint8Array): string {
  let text = '';
  for (let at = 0; at < bytes.length; at += CHUNK) text += String.fromCharCode(...bytes.subarray(at, at + CHUNK));
  return text;
}
