import { expect, test } from 'vitest';
import { CenterLine, circleSize } from './center-line.ts';
import { isInPieces } from './erase.ts';
import { sweep } from './outline.ts';

const radius = 8;

/** A quick line: its samples are far apart. */
function draw(corners: readonly (readonly [x: number, y: number])[]) {
  const line = new CenterLine({ smoothing: 9, radiusAt: () => radius });
  let time = 0;
  for (const [at, [x, y]] of corners.entries()) {
    const [fromX, fromY] = corners[at - 1] ?? [x, y];
    for (const share of at === 0 ? [1] : [0.25, 0.5, 0.75, 1]) {
      line.add(fromX + share * (x - fromX), fromY + share * (y - fromY), time);
      time += 8;
    }
  }
  line.update();
  const last = line.circles.length / circleSize - 1;
  const area = sweep(line.circles, 0, last, () => radius, { start: true, end: true });
  const distance = (x: number, y: number) =>
    Math.min(...corners.slice(1).map((corner, at) => distanceTo([x, y], corners[at]!, corner)));
  return { area, distance };
}

test.each([
  [
    'a right angle',
    [
      [0, 0],
      [80, 0],
      [80, 80],
    ],
  ],
  [
    'a sharp angle',
    [
      [0, 0],
      [80, 0],
      [10, 30],
    ],
  ],
  [
    'a line that goes back on itself',
    [
      [0, 0],
      [80, 0],
      [20, 0],
    ],
  ],
  [
    'a square',
    [
      [0, 0],
      [80, 0],
      [80, 80],
      [0, 80],
      [0, 0],
    ],
  ],
] as const)('a quickly drawn corner has no bulge and no gap: %s', (_, corners) => {
  const { area, distance } = draw(corners);
  const furthest = Math.max(...area.flatMap((ring) => pairs(ring).map(([x, y]) => distance(x, y))));
  expect(furthest).toBeLessThan(radius + 0.2);
  for (const [x, y] of corners) {
    for (let angle = 0; angle < 6.2; angle += 0.2) {
      const place = { x: x + 0.9 * radius * Math.cos(angle), y: y + 0.9 * radius * Math.sin(angle) };
      expect(isInPieces([area], place, 0), `${x}, ${y} towards ${angle}`).toBe(true);
    }
  }
});

function pairs(ring: readonly number[]): [number, number][] {
  return Array.from({ length: ring.length / 2 }, (_, at) => [ring[2 * at]!, ring[2 * at + 1]!]);
}

type Place = readonly [x: number, y: number];

function distanceTo([x, y]: Place, [x0, y0]: Place, [x1, y1]: Place): number {
  const [dx, dy] = [x1 - x0, y1 - y0];
  const share = Math.max(0, Math.min(((x - x0) * dx + (y - y0) * dy) / (dx * dx + dy * dy), 1));
  return Math.hypot(x - x0 - share * dx, y - y0 - share * dy);
}
