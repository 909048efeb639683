import { afterEach, describe, expect, test, vi } from 'vitest';
import { generateCoinSet, TABLE_RADIUS } from './coin-set.ts';
import { type Currency, coinSpecs, coinTypesForCurrency, coinValue, currencies } from './coin-types.ts';
import { formatCoinValue, type ValueFormat } from './coin-value-format.ts';
import { resolveDefaultCurrency } from './default-currency.ts';

afterEach(() => vi.restoreAllMocks());

describe('a set of coins', () => {
  test.each(currencies)('of %s has the right total, lies on the table and shows the chosen side', (currency) => {
    for (const side of ['heads', 'tails'] as const) {
      const { coins, total } = generateCoinSet(15, currency, side);
      expect(coins).toHaveLength(15);
      expect(Math.round(total * 100)).toBe(coins.reduce((sum, { type }) => sum + Math.round(coinValue(type) * 100), 0));
      for (const { type, position, rotation } of coins) {
        const { radius, rotation: base } = coinSpecs[type];
        expect(coinTypesForCurrency(currency)).toContain(type);
        expect(Math.hypot(position[0], position[2])).toBeLessThan(TABLE_RADIUS - radius);
        expect(rotation[1] - base[1]).toBeCloseTo(side === 'heads' ? Math.PI : 0);
      }
      expect(coins[0]!.position[1]).toBe(0);
    }
  });

  test('of ten dimes is worth exactly one dollar', () => {
    const dime = coinTypesForCurrency('us').indexOf('dime') / coinTypesForCurrency('us').length;
    vi.spyOn(Math, 'random').mockReturnValue(dime + 0.01);
    const { total } = generateCoinSet(10, 'us', 'both');
    expect(total).toBe(1);
    expect(formatCoinValue(total, 'us', 'coin-style')).toBe('$1');
  });
});

test.each<[number, Currency, ValueFormat, string]>([
  [0.41, 'uk', 'coin-style', '41p'],
  [0.07, 'us', 'coin-style', '7c'],
  [0.5, 'euro', 'coin-style', '50c'],
  [2, 'uk', 'coin-style', '£2'],
  [2.5, 'euro', 'coin-style', '2,50\u{a0}€'],
  [0.1 * 3, 'us', 'coin-style', '30c'],
  [0.9999999999999999, 'us', 'coin-style', '$1'],
  [2, 'us', 'decimal-style', '$2.00'],
  [0.05, 'euro', 'decimal-style', '0,05\u{a0}€'],
])('the amount %d in %s is shown in %s as %s', (amount, currency, format, text) =>
  expect(formatCoinValue(amount, currency, format)).toBe(text),
);

test.each([
  ['en-gb', 'uk'],
  ['EN-GB', 'uk'],
  ['en-AU', 'us'],
  ['de-AT', 'euro'],
  ['pt-BR', 'euro'],
  ['uk', 'euro'],
  ['zh-CN', 'us'],
  ['de_DE', 'us'],
  ['', 'us'],
  [undefined, 'us'],
])('with the locale %s, the default currency is %s', (locale, currency) =>
  expect(resolveDefaultCurrency(locale)).toBe(currency),
);
