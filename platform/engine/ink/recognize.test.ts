import { expect, test } from 'vitest';
import { ShapeType } from '../vocabulary.ts';
import { recognize } from './recognize.ts';

type Place = readonly [x: number, y: number];

/** Samples of a hand-drawn line from corner to corner, with noise. */
function along(...corners: readonly Place[]): number[] {
  return corners.slice(1).flatMap(([toX, toY], side) => {
    const [x, y] = corners[side]!;
    return Array.from({ length: 25 }, (_, at) => [x + ((toX - x) * at) / 24, y + ((toY - y) * at) / 24]).flatMap(
      ([x = 0, y = 0], at) => [x + 2 * Math.sin(at), y + 2 * Math.cos(2 * at), 8 * (25 * side + at), -1],
    );
  });
}

function round(radiusX: number, radiusY: number, turns = 1): number[] {
  const places = Array.from({ length: 61 }, (_, at): Place => {
    const angle = (2 * Math.PI * turns * at) / 60;
    return [300 + radiusX * Math.cos(angle), 300 + radiusY * Math.sin(angle)];
  });
  return places.flatMap(([x, y], at) => [x + 2 * Math.sin(at), y + 2 * Math.cos(2 * at), 8 * at, -1]);
}

test.each([
  ['a line', along([100, 100], [400, 300]), ShapeType.Line, [300, 200]],
  ['a line that is almost level', along([400, 100], [100, 112]), ShapeType.Line, [300, 0]],
  ['a circle', round(100, 95), ShapeType.Ellipse, [195, 195]],
  ['an ellipse', round(150, 70), ShapeType.Ellipse, [300, 140]],
  [
    'a rectangle begun in the middle of a side',
    along([200, 100], [300, 104], [304, 250], [100, 246], [98, 100], [196, 98]),
    ShapeType.Rect,
    [203, 146],
  ],
  [
    'a square on its corner',
    along([200, 100], [300, 200], [200, 300], [100, 200], [204, 102]),
    ShapeType.Rect,
    [141, 141],
  ],
  ['a triangle', along([200, 100], [300, 280], [80, 260], [198, 104]), ShapeType.Freeform, [220, 180]],
])('%s is recognised', (_, samples, shapeType, [width, height]) => {
  const shape = recognize(samples);
  expect(shape?.shapeType).toBe(shapeType);
  expect(Math.abs(shape!.width - width!)).toBeLessThan(9);
  expect(Math.abs(shape!.height - height!)).toBeLessThan(9);
});

test.each([
  ['a small letter', round(15, 15)],
  ['half a circle', round(100, 100, 0.5)],
  ['a spiral', round(100, 100, 2.2)],
  ['an angle', along([100, 100], [100, 300], [300, 300])],
  ['a star', along([200, 100], [260, 280], [100, 170], [300, 170], [140, 280], [200, 100])],
  ['a kite', along([200, 100], [260, 160], [200, 400], [140, 160], [200, 100])],
])('%s isn’t turned into a shape', (_, samples) => {
  expect(recognize(samples)).toBeUndefined();
});
