/** A message as it is sent. */
export type Encoded = string | Uint8Array<ArrayBuffer>;

/**
 * Encodes a message as JSON that preserves `undefined`. All sockets of the desktop use it. A message with byte arrays is
 * binary: the length of the JSON in four bytes, the JSON, and then all byte arrays, of which the JSON has the lengths.
 */
export function encode(message: unknown): Encoded {
  const arrays: Uint8Array[] = [];
  const text = JSON.stringify(pack(message, arrays));
  if (arrays.length === 0) return text;
  const json = new TextEncoder().encode(text);
  const encoded = new Uint8Array(arrays.reduce((length, array) => length + array.length, headLength + json.length));
  new DataView(encoded.buffer).setUint32(0, json.length);
  let at = headLength;
  for (const part of [json, ...arrays]) {
    encoded.set(part, at);
    at += part.length;
  }
  return encoded;
}

/** Throws if the data isn't a message. */
export function decode<Message>(data: string | ArrayBuffer | Uint8Array): Message {
  if (typeof data === 'string') return parse(data);
  // `slice` copies the bytes of a plain array, but not those of one of Node's buffers.
  const bytes = data instanceof ArrayBuffer ? new Uint8Array(data) : toPlainArray(data);
  const start = headLength + new DataView(bytes.buffer, bytes.byteOffset, bytes.length).getUint32(0);
  return parse(new TextDecoder().decode(bytes.subarray(headLength, start)), bytes.subarray(start));
}

const headLength = 4;

/**
 * Replaces what JSON can't carry. This comes before `JSON.stringify`, which would convert Node's buffers to lists of
 * numbers.
 */
function pack(value: unknown, arrays: Uint8Array[]): unknown {
  if (value === undefined) return { $none: true };
  if (typeof value !== 'object' || value === null) return value;
  if (value instanceof ArrayBuffer) return pack(new Uint8Array(value), arrays);
  if (ArrayBuffer.isView(value)) {
    arrays.push(toPlainArray(value));
    return { $bytes: value.byteLength };
  }
  if (Array.isArray(value)) return Array.from(value, (item) => pack(item, arrays));
  if ('toJSON' in value) return value;
  const packed: Record<string, unknown> = {};
  for (const [name, field] of Object.entries(value)) packed[name] = pack(field, arrays);
  return packed;
}

/** `rest`: the byte arrays of a binary message. */
function parse<Message>(text: string, rest: Uint8Array = new Uint8Array()): Message {
  // Most messages contain neither, and a reviver is slow, because it visits every value.
  if (!text.includes('{"$')) return JSON.parse(text);
  let at = 0;
  return JSON.parse(text, (_key, value: { $bytes?: unknown; $none?: unknown } | null) => {
    if (typeof value !== 'object' || value === null) return value;
    if (typeof value.$bytes !== 'number') return value.$none === true ? undefined : value;
    const end = at + value.$bytes;
    if (!(end >= at && end <= rest.length)) throw new Error('The message has no such bytes');
    const bytes = rest.slice(at, end);
    at = end;
    return bytes;
  });
}

function toPlainArray({ buffer, byteOffset, byteLength }: ArrayBufferView): Uint8Array {
  return new Uint8Array(buffer, byteOffset, byteLength);
}
