import { expect, test } from 'vitest';
import { arrowStepPixels, centredSpotlightState, sanitizeSpotlightSettings } from './spotlight-settings.ts';

test('an unknown shape is replaced by a circle, and the other settings stay', () => {
  expect(sanitizeSpotlightSettings({ shape: 'hexagon', arrowStepSize: 50 })).toMatchObject({
    shape: 'circle',
    arrowStepSize: 50,
  });
});

const screen = { width: 1920, height: 1080 };
const circle = { ...centredSpotlightState(1920, 1080), radius: 150 };

test.each([
  ['half of a circle', circle, 50, 150],
  ["a fifth of a heart's width", { ...circle, shape: 'heart', width: 300, height: 120 } as const, 20, 60],
  ['the size of a new spot', null, 100, 200],
  [
    'half of a circle on a smaller surface, scaled to this screen',
    { ...circle, canvasWidth: 480, canvasHeight: 270 },
    50,
    600,
  ],
])('an arrow key moves the spot by %s', (_, state, percent, pixels) => {
  expect(arrowStepPixels(state, percent, screen)).toBe(pixels);
});

test('the centre of a spot is a valid position even on a screen without a size', () => {
  expect(centredSpotlightState(0, Number.NaN, 'square')).toMatchObject({ x: 0.5, y: 0.5, canvasWidth: 1 });
});
