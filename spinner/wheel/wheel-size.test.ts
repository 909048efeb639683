import { expect, test } from 'vitest';
import { RIM, wheelSize, wheelSizeUnder } from './wheel-size.ts';

test.each([
  ['the shorter side of the window sets the size of the wheel', [600, 900], 0, 545],
  ['a low window has a small wheel', [1200, 500], 0, 260],
  ['in a very low window, the wheel stays above the bar', [500, 300], 0, 198],
  ['in a narrow window, the whole wheel is visible', [250, 478], 0, 195],
  ['beside an open drawer, the wheel uses the space that is left', [1000, 900], 416, 529],
  ['a drawer that covers almost the whole window doesn’t change the wheel', [460, 900], 416, 405],
] as const)('%s', (_, [width, height], covered, chartWidth) => {
  expect(wheelSize({ width, height }, covered, 8).chartWidth).toBe(chartWidth);
});

test('on a page with a header, the whole wheel stays above the bar', () => {
  const [header, bar] = [56, 84];
  const sizeOf = wheelSizeUnder(header);
  const phone = { width: 667, height: 375 };
  expect(RIM * sizeOf(phone, 0, 7).chartWidth).toBeLessThan(phone.height - header - bar);
  const laptop = { width: 1440, height: 900 };
  expect(sizeOf(laptop, 0, 7)).toEqual(wheelSize(laptop, 0, 7));
});
