import { expect, test } from 'vitest';
import { unionBox } from '../boxes.ts';
import { stroke as kind } from '../kinds/stroke.ts';
import type { StrokeRecord } from '../records/index.ts';
import { LineInputType, LineType } from '../vocabulary.ts';
import { inkLook } from './ink.ts';
import { InkStroke, type StrokeOptions } from './ink-stroke.ts';
import { boxOf } from './outline.ts';

const look = inkLook({ red: 0, green: 0, blue: 0, alpha: 255 }, LineType.Pen, 1);

/** Draws a wave with a sample every 8 ms, and up to one and a half units of noise. */
function draw(options: Partial<StrokeOptions>) {
  const line = new InkStroke(look, { thickness: 4, input: LineInputType.Touch, ...options });
  let seed = 1;
  const tremble = () => {
    seed = (seed * 16_807) % 2_147_483_647;
    return 3 * (seed / 2_147_483_647 - 0.5);
  };
  for (let at = 0; at <= 200; at++) line.add(4 * at + tremble(), waveAt(4 * at) + tremble(), 8 * at);
  line.leave(804, waveAt(804), 1608);
  return line;
}

const waveAt = (x: number) => 100 + 50 * Math.sin(x / 100);

function strayOf({ samples }: Pick<StrokeRecord, 'samples'>): number {
  let sum = 0;
  for (let at = 0; at < samples.length; at += 4) sum += (samples[at + 1]! - waveAt(samples[at]!)) ** 2;
  return Math.sqrt((4 * sum) / samples.length);
}

test('the filter removes trembling from a line, and keeps its end point', () => {
  const [plain, filtered] = [{}, { isFiltered: true }].map((options) => draw(options).toRecord());
  expect(strayOf(filtered!)).toBeLessThan(0.9 * strayOf(plain!));
  expect(filtered!.samples.slice(-4, -1)).toEqual(plain!.samples.slice(-4, -1));
});

test('the spline setting and the zoom change the outline of a line, also after saving', () => {
  const [arcs, spline, enlarged] = [{}, { isCatmullRom: true }, { zoom: 4.987654 }].map((options) => {
    const line = draw(options);
    const record = { id: 'line', slide: 'slide', order: 1, ...line.toRecord() } as StrokeRecord;
    const { area } = line.finish();
    const kept = kind.areaOf!(JSON.parse(JSON.stringify(record))).area;
    expect(kept.flat().flat().length).toBeGreaterThan(100);
    expect(kept).toEqual(area);
    return area;
  });
  expect(spline).not.toEqual(arcs);
  expect(enlarged).not.toEqual(arcs);
});

test.each([1, 5, 8])('an 8 of 28 pixels keeps its height at zoom %d', (zoom) => {
  const line = new InkStroke(look, { thickness: 1, input: LineInputType.Touch, zoom });
  for (let at = 0; at <= 60; at++) {
    const angle = (2 * Math.PI * at) / 60;
    line.add((300 + 8 * Math.sin(2 * angle)) / zoom, (300 - 14 * Math.cos(angle)) / zoom, 8 * at);
  }
  const { top, bottom } = line.finish().area.map(boxOf).reduce(unionBox);
  expect((bottom - top - 1) * zoom).toBeGreaterThan(24);
});
