/*
 * Runs the colour conversions in both directions over tables of cases, then checks the choice of
 * black or white and the rejection of malformed text.
 */
import { expect, test } from 'vitest';
import { contrastForeground, hexToHsv, hsvToHex } from './colours.ts';

test.each([
  ['#9A9A9A', [0, 0, 60.39]],
  ['#00A49A', [176.34, 100, 64.31]],
  ['#ff0000', [0, 100, 100]],
  ['#000000', [0, 0, 0]],
])('%s has the hue, saturation and brightness %j', (colour, [hue, saturation, value]) => {
  const hsv = hexToHsv(colour);
  expect(hsv.hue).toBeCloseTo(hue!, 1);
  expect(hsv.saturation).toBeCloseTo(saturation!, 1);
  expect(hsv.value).toBeCloseTo(value!, 1);
  // The unrounded values go back in, so the round trip must restore the exact digits, though in
  // upper case.
  expect(hsvToHex(hsv)).toBe(colour.toUpperCase());
});

// Hues outside 0 to 360 wrap: 720 lands on 0 and -18 on 342.
test.each([
  [0, 100, 100, '#FF0000'],
  [720, 100, 100, '#FF0000'],
  [360, 100, 100, '#FF0000'],
  [200, 0, 100, '#FFFFFF'],
  [200, 100, 0, '#000000'],
  [-18, 100, 100, hsvToHex({ hue: 342, saturation: 100, value: 100 })],
])('hue %d, saturation %d, brightness %d: %s', (hue, saturation, value, colour) => {
  expect(hsvToHex({ hue, saturation, value })).toBe(colour);
});

// Red is the close case: black reaches about 5.25 to 1 on it, white only about 4.
test.each([
  ['#F9E862', '#000000'],
  ['#1E1A28', '#FFFFFF'],
  ['#FF0000', '#000000'],
])('the contrasting colour on %s is %s', (colour, mark) => expect(contrastForeground(colour)).toBe(mark));

test.each(['#12345', 'red', '#GGGGGG'])('%s is rejected as an invalid colour', (text) => {
  expect(() => hexToHsv(text)).toThrow(`Expected a six-digit hexadecimal colour, received "${text}"`);
});
