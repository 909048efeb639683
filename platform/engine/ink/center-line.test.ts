import { expect, test } from 'vitest';
import { CenterLine, circleSize } from './center-line.ts';

const hand = { smoothing: 9, radiusAt: (pressure: number) => 4 * pressure };

/** A looping line in whole pixels, as a mouse reports it. */
function loops(samples: number, step: number): [x: number, y: number, time: number][] {
  return Array.from({ length: samples }, (_, sample) => {
    const angle = sample * step;
    return [Math.round(200 + 20 * angle + 40 * Math.cos(angle)), Math.round(200 + 40 * Math.sin(angle)), 8 * sample];
  });
}

test.each([
  ['thin', 9, 1],
  ['thick', 60, 1],
  ['thick', 60, 0],
])('the settled part of a %s line no longer changes while the user draws on', (_, smoothing, ahead) => {
  const atOnce = new CenterLine({ ...hand, smoothing });
  const underHand = new CenterLine({ ...hand, smoothing });
  let settled: number[] = [];
  for (const [x, y, time] of loops(300, 0.05)) {
    atOnce.add(x, y, time);
    underHand.add(x, y, time);
    // A predicted sample must leave no trace.
    if (ahead > 0) underHand.add(x + 30, y - 30, time + 8);
    underHand.update(ahead);
    underHand.drop(ahead);
    expect(underHand.circles.slice(0, settled.length)).toEqual(settled);
    settled = underHand.circles.slice(0, underHand.settled);
  }
  atOnce.update();
  underHand.update();
  expect(settled.length).toBeGreaterThan(0.8 * underHand.circles.length);
  expect(underHand.circles).toEqual(atOnce.circles);
});

test.each([
  ['many', 0.05],
  ['few', 1.1],
])('a circle drawn with %s samples is round from the first to the last', (_, step) => {
  const line = new CenterLine(hand);
  const count = Math.ceil(12 / step);
  for (let sample = 0; sample < count; sample++) {
    const [x, y] = [300 + 50 * Math.cos(sample * step), 300 + 50 * Math.sin(sample * step)];
    line.add(x, y, 160 * step * sample);
  }
  line.update();
  for (let at = 0; at < line.circles.length; at += circleSize) {
    const radius = Math.hypot(line.circles[at]! - 300, line.circles[at + 1]! - 300);
    expect(Math.abs(radius - 50)).toBeLessThan(1.5);
  }
});

test('samples without pressure get a value between those of their neighbours', () => {
  const line = new CenterLine({ ...hand, smoothing: 0 });
  line.add(0, 0, 0);
  line.add(100, 0, 100, 0.2);
  line.add(200, 0, 200);
  line.add(300, 0, 300, 0.6);
  line.update();
  const pressures = [0, 100, 200, 300].map((x) => {
    const at = line.circles.findIndex((value, index) => index % circleSize === 0 && Math.abs(value - x) < 0.5);
    return line.circles[at + 3]!;
  });
  expect(pressures.map((pressure) => Number(pressure.toFixed(2)))).toEqual([0.2, 0.2, 0.4, 0.6]);
});

test('no pressure makes a line so thick that computing it holds up the page', () => {
  const line = new CenterLine({ smoothing: 1e9, radiusAt: (pressure) => pressure });
  for (const [x, y, time] of loops(100, 0.5)) line.add(x, y, time, 1e9);
  line.update();
  const radii = line.circles.filter((_, at) => at % circleSize === 2);
  expect(Math.max(...radii)).toBe(200);
});
