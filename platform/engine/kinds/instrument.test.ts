import { expect, test } from 'vitest';
import { MeasurementSystem } from '../vocabulary.ts';
import { unitsIn } from './instrument.ts';

test.each([
  ['Auto', 'en-US', ['in', 'cm']],
  ['Auto', 'en-GB', ['cm', 'in']],
  ['Auto', 'ar', ['cm', 'in']],
  ['Metric', 'en-US', ['cm', 'cm']],
  ['Imperial', 'de', ['in', 'in']],
] as const)('%s in %s measures in %j', (system, language, names) => {
  expect(unitsIn(MeasurementSystem[system], language).map(({ name }) => name)).toEqual(names);
});
