import { expect, test } from 'vitest';
import { choosePieces, extentFor, type Piece } from './pieces.ts';

const photo = { width: 8000, height: 5000 };
const all = { left: 0, top: 0, right: 8000, bottom: 5000 };
const corner = { left: 0, top: 0, right: 1920, bottom: 1080 };
const image = {} as ImageBitmap;
const piece = (box: Piece['box'], scale: number): Piece => ({ box, scale, image });

test.each([
  ['a picture shown small is drawn whole', 0.2, all, all],
  ['a picture shown large is drawn only near the view', 1, corner, { left: 0, top: 0, right: 2208, bottom: 1242 }],
])('%s', (_, scale, seen, box) => expect(extentFor(photo, scale, seen, false).box).toEqual(box));

test('a photo is never drawn above its own resolution, and no picture above the memory limit', () => {
  expect(extentFor(photo, 8, corner, false).scale).toBe(1);
  const { box, scale } = extentFor(photo, 64, all, true);
  expect((box.right - box.left) * (box.bottom - box.top) * scale ** 2).toBeLessThan(2e7);
});

test('a small zoom needs no new rendering', () => {
  const wanted = extentFor(photo, 0.21, all, false);
  expect(choosePieces([{ ...wanted, image }], extentFor(photo, 0.22, all, false), all, false).isSharp).toBe(true);
});

test('a sharp part is drawn over the blurred whole, unless the picture is transparent', () => {
  const [whole, sharp] = [piece(all, 0.25), piece(corner, 1)];
  const seen = { left: 1000, top: 0, right: 3000, bottom: 1000 };
  const choose = (isOpaque: boolean) => choosePieces([sharp, whole], { box: seen, scale: 1 }, seen, isOpaque).chosen;
  expect(choose(true)).toEqual([whole, sharp]);
  expect(choose(false)).toEqual([whole]);
});
