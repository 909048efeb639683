import { expect, test } from 'vitest';
import { fitted } from './fitting.ts';
import { ImportFit } from './vocabulary.ts';

const slide = { width: 1000, height: 500 };

test.each([
  ['None', [2000, 500], [2000, 500]],
  ['FitToProjectSize', [2000, 500], [1000, 250]],
  ['FitToProjectSize', [100, 100], [500, 500]],
  ['DecreaseToProjectSize', [2000, 500], [1000, 250]],
  ['DecreaseToProjectSize', [100, 100], [100, 100]],
  ['IncreaseToProjectSize', [100, 100], [500, 500]],
  ['IncreaseToProjectSize', [2000, 500], [2000, 500]],
] as const)('with %s, an imported object of %j gets the size %j', (fit, [width, height], [wide, high]) => {
  expect(fitted({ width, height }, slide, ImportFit[fit])).toEqual({ width: wide, height: high });
});
