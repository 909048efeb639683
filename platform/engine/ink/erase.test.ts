import { expect, test } from 'vitest';
import { LineType } from '../vocabulary.ts';
import { enclosedBy } from './areas.ts';
import { erase } from './erase.ts';
import { EraserStroke } from './eraser-stroke.ts';
import { type InkRecord, ink, inkLook } from './ink.ts';
import { InkStroke } from './ink-stroke.ts';

type Place = readonly [x: number, y: number];

const black = { red: 0, green: 0, blue: 0, alpha: 255 };

function draw(
  places: readonly Place[],
  { thickness = 8, order = 1, lineType = LineType.Pen as LineType } = {},
): InkRecord {
  const look = inkLook(black, lineType, 1);
  const stroke = new InkStroke(look, { thickness, isSteady: true, ignoresPressure: true });
  for (const [index, [x, y]] of places.entries()) stroke.add(x, y, 10 * index);
  return stroke.finish('line', order);
}

function wipe(places: readonly Place[], diameter: number, topOrder = 1) {
  const eraser = new EraserStroke(diameter);
  for (const [x, y] of places) {
    eraser.add(x, y);
    eraser.advance(topOrder);
  }
  return eraser.wipes;
}

function along(from: Place, to: Place, steps = 40): Place[] {
  const at = (step: number, side: 0 | 1) => from[side] + ((to[side] - from[side]) * step) / steps;
  return Array.from({ length: steps + 1 }, (_, step) => [at(step, 0), at(step, 1)]);
}

/** Whether a point lies in ink: the nonzero rule over all rings. */
function isInked({ area }: InkRecord, [x, y]: Place): boolean {
  let winding = 0;
  for (const ring of area.flat()) {
    for (let at = 0; at < ring.length; at += 2) {
      const next = (at + 2) % ring.length;
      const [x0, y0, x1, y1] = [ring[at]!, ring[at + 1]!, ring[next]!, ring[next + 1]!];
      if (y0 <= y === y1 <= y || x0 + ((y - y0) / (y1 - y0)) * (x1 - x0) <= x) continue;
      winding += y1 > y0 ? 1 : -1;
    }
  }
  return winding !== 0;
}

const line = draw(along([0, 100], [1000, 100], 100));

test('an eraser cuts a line in two, and leaves what it did not reach as it was', () => {
  const left = erase(line, wipe(along([600, 0], [600, 200]), 16))!;
  expect([550, 590, 600, 610, 650].map((x) => isInked(left, [x, 100]))).toEqual([true, true, false, true, true]);
  expect(left.area[0]).toBe(line.area[0]);
  expect([...ink.differences(line, left)].length).toBeLessThan(line.area.length);
});

test.each([
  ['beside the line', along([0, 115], [1000, 115]), 16, 1],
  ['before the line was drawn', along([200, 0], [200, 200]), 16, 0],
])('an eraser that passes %s leaves the same ink', (_, way, diameter, topOrder) => {
  expect(erase(line, wipe(way, diameter, topOrder))).toBe(line);
});

test.each([LineType.Pen, LineType.Pencil])('nothing is left of ink that is rubbed out (%i)', (lineType) => {
  const curl = Array.from({ length: 200 }, (_, step): Place => {
    return [100 + 30 * Math.cos(step / 9) + step / 2, 100 + 30 * Math.sin(step / 9)];
  });
  const drawn = draw(curl, { lineType });
  expect(erase(drawn, wipe(curl, 16))).toBeUndefined();
  // A narrower eraser on the same way leaves a rim on both sides.
  const rim = erase(draw(curl, { thickness: 16 }), wipe(curl, 4))!;
  expect(isInked(rim, [curl[100]![0], curl[100]![1]])).toBe(false);
});

test('a closed line encloses an area, an open one none', () => {
  const ring = (turn: number) =>
    Array.from({ length: 80 }, (_, step): Place => {
      return [200 + 60 * Math.cos((turn * step) / 79), 200 + 60 * Math.sin((turn * step) / 79)];
    });
  const [inside, ...others] = enclosedBy(draw(ring(6.6)).area);
  expect(others).toEqual([]);
  expect(isInked({ ...line, area: [inside!] }, [200, 200])).toBe(true);
  expect(enclosedBy(draw(ring(4)).area)).toEqual([]);
});
