import { expect, test } from 'vitest';
import { frameInView } from './zooming.ts';

test.each([
  ['a wide canvas', { width: 1600, height: 600 }, { x: 400, y: 0, width: 800, height: 600 }],
  ['a high canvas', { width: 800, height: 1000 }, { x: 0, y: 200, width: 800, height: 600 }],
])('on %s the recorded frame keeps the form of the slide, in the middle of what is seen', (_, size, frame) => {
  const slide = { width: 1440, height: 1080 };
  expect(frameInView({ view: { x: 0, y: 0, zoom: 1 }, size }, slide)).toEqual(frame);
  const { x, y, width, height } = frame;
  expect(frameInView({ view: { x: 100, y: 50, zoom: 2 }, size }, slide)).toEqual({
    x: 100 + x / 2,
    y: 50 + y / 2,
    width: width / 2,
    height: height / 2,
  });
});
