import { fromBase64, toBase64 } from '#common';

/** Encodes a message as JSON that preserves byte arrays and `undefined`. All sockets of the desktop use it. */
export function encode(message: unknown): string {
  return JSON.stringify(message, pack);
}

export function decode<Message>(text: string): Message {
  // Most messages contain neither, and a reviver is slow, because it visits every value.
  return text.includes('{"$') ? JSON.parse(text, unpack) : JSON.parse(text);
}

/**
 * Reads the value from its object, because some byte arrays (Node's buffers) are converted to lists of numbers before
 * they arrive as `value`.
 */
function pack(this: Record<string, unknown>, key: string, value: unknown): unknown {
  if (value === undefined) return { $none: true };
  if (typeof value !== 'object' || value === null) return value;
  const held = this[key];
  if (held instanceof ArrayBuffer) return { $bytes: toBase64(new Uint8Array(held)) };
  if (ArrayBuffer.isView(held))
    return { $bytes: toBase64(new Uint8Array(held.buffer, held.byteOffset, held.byteLength)) };
  return value;
}

function unpack(_key: string, value: { $bytes?: unknown; $none?: unknown } | null): unknown {
  if (typeof value !== 'object' || value === null) return value;
  if (typeof value.$bytes === 'string') return fromBase64(value.$bytes);
  return value.$none === true ? undefined : value;
}
