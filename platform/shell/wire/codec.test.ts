import { expect, test } from 'vitest';
import { decode, encode } from './codec.ts';

test('byte arrays and undefined values are decoded as they were encoded', () => {
  const long = Uint8Array.from({ length: 100_000 }, (_, index) => index % 256);
  const message = { args: [undefined, long, { inner: new Uint8Array([0, 255]), gone: undefined }, 'text', null, 1.5] };
  expect(decode(encode(message))).toEqual(message);
  expect(decode<{ args: unknown[] }>(encode({ args: [undefined] })).args).toHaveLength(1);
});

test('a buffer, a slice of an array and an ArrayBuffer are all decoded as bytes', () => {
  const whole = new Uint8Array([1, 2, 3, 4]);
  const sent = [Buffer.from([1, 2]), whole.subarray(1, 3), whole.buffer];
  expect(decode(encode(sent))).toEqual([new Uint8Array([1, 2]), new Uint8Array([2, 3]), whole]);
});

test('a byte array keeps its size in a message, and one that the message doesn’t have is refused', () => {
  const encoded = encode([new Uint8Array(1000)]) as Uint8Array<ArrayBuffer>;
  expect(encoded.length).toBeLessThan(1100);
  const parsed = decode<Uint8Array[]>(Buffer.from(encoded));
  expect(parsed[0]!.buffer.byteLength).toBe(1000);
  for (const length of [1001, -1, 1e12]) {
    const json = new TextEncoder().encode(JSON.stringify([{ $bytes: length }]));
    const forged = new Uint8Array([0, 0, 0, json.length, ...json, ...new Uint8Array(1000)]);
    expect(() => decode(forged)).toThrow('bytes');
  }
});
