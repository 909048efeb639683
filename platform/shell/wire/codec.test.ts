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
