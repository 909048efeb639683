// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { parseTuioBundle } from './frame.ts';
import { parseOscPacket } from './osc.ts';

const text = (value: string) => [...value, '\0'.repeat(4 - (value.length % 4))].join('');
const packet = (...parts: (string | number[])[]) =>
  Uint8Array.from(parts.flatMap((part) => (typeof part === 'string' ? [...part].map((c) => c.charCodeAt(0)) : part)));
const float = (value: number) => [...new Uint8Array(new Float32Array([value]).buffer)].reverse();
const int = (value: number) => [0, 0, value >> 8, value & 255];

function message(address: string, tags: string, ...args: (string | number[])[]) {
  const bytes = packet(
    text(address),
    text(`,${tags}`),
    ...args.map((arg) => (typeof arg === 'string' ? text(arg) : arg)),
  );
  return [...int(bytes.length), ...bytes];
}
const bundle = (...messages: number[][]) => packet(text('#bundle'), [0, 0, 0, 9, 0, 0, 0, 0], ...messages);
const decode = (bytes: Uint8Array) => parseTuioBundle(parseOscPacket(bytes));
const cursor = '/tuio/2Dcur';

test('a frame lists all contacts, with the full data of those that changed', () => {
  const set = message(
    cursor,
    'siffffffffif',
    'set',
    int(7),
    ...[0.5, 0.25, 0, 0, 0, 120, 40].map(float),
    float(0),
    int(3),
    float(0.75),
  );
  const frame = decode(
    bundle(message(cursor, 'sii', 'alive', int(7), int(8)), set, message(cursor, 'si', 'fseq', int(300))),
  );
  expect(frame).toMatchObject({ frameId: 300, alive: [7, 8], timestamp: { seconds: 9 } });
  expect(frame.cursors).toEqual([
    expect.objectContaining({ tuioId: 7, screenNormalizedX: 0.5, screenNormalizedY: 0.25 }),
  ]);
});

test('values that a server leaves out get defaults', () => {
  const frame = decode(bundle(message(cursor, 's', 'set'), message(cursor, 's', 'fseq')));
  expect(frame).toMatchObject({ frameId: -1, source: '', alive: [] });
  expect(frame.cursors).toEqual([
    {
      tuioId: -1,
      screenNormalizedX: 0,
      screenNormalizedY: 0,
      contactWidth: 1,
      contactHeight: 1,
      isEraser: false,
      isPen: false,
      pressure: 0.5,
    },
  ]);
});

test.each([
  ['an unsupported profile', bundle(message('/tuio/2Dobj', 's', 'alive')), 'Invalid TUIO element'],
  ['an unknown command', bundle(message(cursor, 's', 'constructor')), 'Invalid TUIO element'],
  ['a bundle without elements', bundle(), 'Invalid TUIO bundle'],
  ['a message without a bundle', packet(text(cursor), text(',s'), text('alive')), 'Invalid TUIO bundle'],
  ['a type tag without a comma', packet(text(cursor), text('s'), text('alive')), 'Invalid type tag string'],
  ['an element longer than the packet', packet(text('#bundle'), new Array(8).fill(0), int(99)), 'Invalid element size'],
  ['an incomplete number', packet(text(cursor), text(',i'), [0, 0]), undefined],
])('%s makes the packet invalid', (_, bytes, error) => {
  expect(() => decode(bytes)).toThrow(error);
});
