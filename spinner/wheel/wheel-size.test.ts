import { expect, test } from 'vitest';
import { RIM, wheelSize, wheelSizeUnder } from './wheel-size.ts';

test.each([
  ['the shorter side decides', [600, 900], 0, 545],
  ['a low window has the small wheel', [1200, 500], 0, 260],
  ['in a lower one it stays above the bar', [500, 300], 0, 198],
  ['in a narrow one it stays whole', [250, 478], 0, 195],
  ['a drawer leaves the wheel the rest', [1000, 900], 416, 529],
  ['a drawer that covers all leaves the wheel as it is', [460, 900], 416, 405],
] as const)('%s', (_, [width, height], covered, chartWidth) => {
  expect(wheelSize({ width, height }, covered, 8).chartWidth).toBe(chartWidth);
});

test('under the header of a page the whole wheel stays above the bar', () => {
  const [header, bar] = [56, 84];
  const sizeOf = wheelSizeUnder(header);
  const phone = { width: 667, height: 375 };
  expect(RIM * sizeOf(phone, 0, 7).chartWidth).toBeLessThan(phone.height - header - bar);
  const laptop = { width: 1440, height: 900 };
  expect(sizeOf(laptop, 0, 7)).toEqual(wheelSize(laptop, 0, 7));
});
