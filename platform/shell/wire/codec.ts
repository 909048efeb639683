import { fromBase64, toBase64 } from '#common';

/** JSON in which byte arrays and `undefined` survive: what every socket of the desktop carries. */
export function encode(message: unknown): string {
  return JSON.stringify(message, pack);
}

export function decode<Message>(text: string): Message {
  // Most messages hold neither, and a reviver would visit every value of them.
  return text.includes('{"$') ? JSON.parse(text, unpack) : JSON.parse(text);
}

/** Reads the holder, because some byte arrays (Node's buffers) turn themselves into number lists before `value` is seen. */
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
