import { expect, test } from 'vitest';
import { floodedRings } from './flood.ts';

/** Makes a picture from rows of characters: "#" is black, everything else white. */
function picture(...rows: readonly string[]) {
  const width = rows[0]!.length;
  const data = new Uint8ClampedArray(4 * width * rows.length);
  [...rows.join('')].forEach((letter, at) => {
    data.set(letter === '#' ? [0, 0, 0, 255] : [255, 255, 255, 255], 4 * at);
  });
  return { width, height: rows.length, data };
}

function areaOf(ring: readonly number[]): number {
  let area = 0;
  for (let at = 0; at < ring.length; at += 2) {
    const next = (at + 2) % ring.length;
    area += ring[at]! * ring[next + 1]! - ring[next]! * ring[at + 1]!;
  }
  return area / 2;
}

const frame = ['##########', ...Array(8).fill('#........#'), '##########'];

test('an area is filled up to its border, and a little under it', () => {
  const [ring, ...others] = floodedRings(picture(...frame), 4, 4);
  expect(others).toEqual([]);
  // The area has grown by two pixels on each side, with cut corners.
  expect(areaOf(ring!)).toBeGreaterThan(64);
  expect(areaOf(ring!)).toBeLessThanOrEqual(100);
});

test('an island within a filled area stays empty, as a ring in the opposite direction', () => {
  const size = 24;
  const rows = Array.from({ length: size }, (_, y) =>
    Array.from({ length: size }, (_, x) => (x > 7 && x < 17 && y > 7 && y < 17 ? '#' : '.')).join(''),
  );
  const areas = floodedRings(picture(...rows), 1, 1).map(areaOf);
  expect(areas.map(Math.sign).sort()).toEqual([-1, 1]);
  expect(areas.reduce((sum, area) => sum + area, 0)).toBeGreaterThan(size * size - 81);
  expect(areas.reduce((sum, area) => sum + area, 0)).toBeLessThan(size * size);
});

test('nothing is filled from a point outside the picture', () => {
  expect(floodedRings(picture(...frame), -1, 4)).toEqual([]);
});

test('a filled area leaves out the printed letters below it', () => {
  const size = 24;
  const letter = picture(
    ...Array.from({ length: size }, (_, y) =>
      Array.from({ length: size }, (_, x) => (x > 10 && x < 14 && y > 4 && y < 20 ? '#' : '.')).join(''),
    ),
  );
  const sizes = (printed?: typeof letter) => floodedRings(letter, 1, 1, printed).map((ring) => Math.abs(areaOf(ring)));
  expect(sizes()).toEqual([size * size]);
  expect(sizes(letter)).toEqual([size * size, 3 * 15]);
});
