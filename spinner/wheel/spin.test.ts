import { expect, test } from 'vitest';
import { spinOnRelease } from './flick.ts';
import { DrawnItems, drawSpin, turned, wheelEasing } from './spin.ts';

/** The item at the pointer when the wheel is rotated by this angle. */
const underPointer = (count: number, angle: number) => Math.floor(turned(90 - angle) / (360 / count));

test('the wheel stops at the drawn item after about six turns or more, in both directions', () => {
  for (const count of [2, 3, 7, 12, 50]) {
    for (const clockwise of [true, false]) {
      for (let run = 0; run < 200; run += 1) {
        const { item, from, to } = drawSpin(count, new Set(), { from: run * 37, clockwise });
        expect(underPointer(count, to)).toBe(item);
        expect(turned(from)).toBe(turned(run * 37));
        expect(clockwise ? to - from : from - to).toBeGreaterThan(5.9 * 360);
      }
    }
  }
});

test('all items are equally likely', () => {
  const counts = Array(7).fill(0);
  for (let run = 0; run < 7000; run += 1) {
    counts[drawSpin(7, new Set(), { from: 0, clockwise: true, random: () => (run + 0.5) / 7000 }).item] += 1;
  }
  expect(counts).toEqual(Array(7).fill(1000));
});

test('without repeats, every item is drawn before any comes again, and changed items start a new round', () => {
  const titles = ['a', 'b', 'c'];
  const drawn = new DrawnItems();
  const spin = () => {
    const { item } = drawSpin(titles.length, drawn.of(titles), { from: 0, clockwise: true });
    drawn.add(item, titles.length);
    return item;
  };
  for (let round = 0; round < 50; round += 1) expect([spin(), spin(), spin()].sort()).toEqual([0, 1, 2]);
  spin();
  expect(drawn.of([...titles]).size).toBe(1);
  expect(drawn.of(['a', 'b', 'd']).size).toBe(0);
});

test('the wheel turns at once, and slows down towards the end', () => {
  const way = Array.from({ length: 21 }, (_, at) => wheelEasing(at / 20));
  const steps = way.slice(1).map((point, at) => point - way[at]!);
  expect([way[0], way[20]]).toEqual([expect.closeTo(0, 3), 1]);
  expect(wheelEasing(0.01)).toBeGreaterThan(0.005);
  expect(steps[15]!).toBeLessThan(steps[5]! / 10);
});

const disc = { center: { x: 200, y: 200 }, radius: 100 };
const at = (degrees: number, distance: number) => ({
  x: 200 + distance * Math.cos((degrees * Math.PI) / 180),
  y: 200 - distance * Math.sin((degrees * Math.PI) / 180),
});
test.each([
  ['a tap in the middle spins the wheel clockwise', at(0, 20), at(0, 20), 'clockwise'],
  ['a tap elsewhere doesn’t spin the wheel', at(40, 80), at(40, 80), undefined],
  ['a flick up on the right side spins the wheel anticlockwise', at(350, 80), at(10, 80), 'counter'],
  ['a flick down on the right side spins the wheel clockwise', at(10, 80), at(350, 80), 'clockwise'],
  ['a drag out of the wheel by 4 degrees doesn’t spin the wheel', at(10, 80), at(14, 150), undefined],
  ['a drag out of the wheel by 6 degrees spins the wheel', at(10, 80), at(16, 150), 'counter'],
  ['a drag outside the wheel doesn’t spin the wheel', at(10, 150), at(60, 150), undefined],
])('%s', (_, pressed, released, way) => expect(spinOnRelease(disc, pressed, released)).toBe(way));
