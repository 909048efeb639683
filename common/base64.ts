/** Newer browsers convert natively, and Node.js through its buffers, which is up to a hundred times faster. */
interface NativeBytes {
  toBase64?(): string;
}

interface Native {
  Uint8Array: { fromBase64?(text: string): Uint8Array<ArrayBuffer> };
  Buffer?: {
    from(buffer: ArrayBufferLike, start: number, length: number): { toString(encoding: 'base64'): string };
    from(text: string, encoding: 'base64'): Uint8Array<ArrayBuffer>;
  };
}

const { Uint8Array: NativeArray, Buffer } = globalThis as unknown as Native;

export function toBase64(bytes: Uint8Array): string {
  const { toBase64 } = bytes as NativeBytes;
  if (toBase64) return toBase64.call(bytes);
  if (Buffer) return Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString('base64');
  let letters = '';
  for (const byte of bytes) letters += String.fromCharCode(byte);
  return btoa(letters);
}

/** Throws if the text isn't valid Base64. Node.js ignores the invalid part instead. */
export function fromBase64(text: string): Uint8Array<ArrayBuffer> {
  if (NativeArray.fromBase64) return NativeArray.fromBase64(text);
  if (Buffer) return new Uint8Array(Buffer.from(text, 'base64'));
  const letters = atob(text);
  const bytes = new Uint8Array(letters.length);
  for (let at = 0; at < letters.length; at += 1) bytes[at] = letters.charCodeAt(at);
  return bytes;
}
