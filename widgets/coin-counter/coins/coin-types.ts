export const currencies = ['us', 'euro', 'uk'] as const;
export type Currency = (typeof currencies)[number];
export type CoinSide = 'heads' | 'tails' | 'both';

/** A position, or rotation angles in radians that are applied in the order x, y, z. */
export type Vector = readonly [x: number, y: number, z: number];

interface CoinTypeRow {
  currency: Currency;
  /** Value in cents or pence. */
  cents: number;
  /** Diameter and thickness of the real coin in mm, so that children can tell the coins apart by size. */
  size: readonly [diameter: number, thickness: number];
  /** Rotation that lays the model flat, before the side is chosen. */
  rotation: Vector;
}

const quarterTurn = Math.PI / 2;
const halfTurn = Math.PI;

const coinTypes = {
  penny: coin('us', 1, [19.05, 1.52], [quarterTurn, halfTurn, 0]),
  nickel: coin('us', 5, [21.21, 1.95], [quarterTurn, halfTurn, 0]),
  dime: coin('us', 10, [17.91, 1.35], [quarterTurn, halfTurn, 0]),
  quarter: coin('us', 25, [24.26, 1.75], [quarterTurn, halfTurn, 0]),
  half_dollar: coin('us', 50, [30.61, 2.15], [quarterTurn, halfTurn, 0]),
  dollar_coin: coin('us', 100, [26.49, 2], [quarterTurn, 0, 0]),
  one_euro_cent: coin('euro', 1, [16.25, 1.67], [quarterTurn, halfTurn, 0]),
  two_euro_cent: coin('euro', 2, [18.75, 1.67], [quarterTurn, 0, 0]),
  five_euro_cent: coin('euro', 5, [21.25, 1.67], [quarterTurn, halfTurn, 0]),
  ten_euro_cent: coin('euro', 10, [19.75, 1.93], [quarterTurn, 0, 0]),
  twenty_euro_cent: coin('euro', 20, [22.25, 2.14], [quarterTurn, 0, -0.46]),
  fifty_euro_cent: coin('euro', 50, [24.25, 2.38], [quarterTurn, 0, -0.455]),
  one_euro: coin('euro', 100, [23.25, 2.33], [quarterTurn, halfTurn, 0]),
  two_euro: coin('euro', 200, [25.75, 2.2], [quarterTurn, halfTurn, 0]),
  one_penny_uk: coin('uk', 1, [20.3, 1.65], [quarterTurn, halfTurn, halfTurn]),
  two_pence_uk: coin('uk', 2, [25.9, 1.85], [quarterTurn, halfTurn, halfTurn]),
  five_pence_uk: coin('uk', 5, [18, 1.7], [quarterTurn, halfTurn, halfTurn]),
  ten_pence_uk: coin('uk', 10, [24.5, 1.85], [quarterTurn, halfTurn, halfTurn]),
  twenty_pence_uk: coin('uk', 20, [21.4, 1.7], [quarterTurn, halfTurn, halfTurn - 0.46]),
  fifty_pence_uk: coin('uk', 50, [27.3, 1.78], [quarterTurn, halfTurn, halfTurn - 0.46]),
  one_pound_uk: coin('uk', 100, [23.43, 2.8], [-quarterTurn, halfTurn, 0]),
  two_pounds_uk: coin('uk', 200, [28.4, 2.5], [-quarterTurn, halfTurn, 0]),
};

export type CoinType = keyof typeof coinTypes;

export const allCoinTypes = Object.keys(coinTypes) as CoinType[];

export function coinTypesForCurrency(currency: Currency): CoinType[] {
  return allCoinTypes.filter((type) => coinTypes[type].currency === currency);
}

/** Value in cents or pence. Adding dollars would cause rounding errors. */
export function coinCents(type: CoinType): number {
  return coinTypes[type].cents;
}

/** Value in the currency's main unit. */
export function coinValue(type: CoinType): number {
  return coinTypes[type].cents / 100;
}

/** The table's radius is 5 units. At a larger scale, fifteen coins would cover each other. */
const unitsPerMillimetre = 0.08;

export interface CoinSpec {
  radius: number;
  /** Half the thickness: distance from the coin's centre to its face. */
  thickness: number;
  rotation: Vector;
}

export const coinSpecs = perType(({ size: [diameter, thickness], rotation }): CoinSpec => {
  return { radius: (diameter / 2) * unitsPerMillimetre, thickness: (thickness / 2) * unitsPerMillimetre, rotation };
});

/** Scale of each coin's model, which has a radius of 1. */
export const coinScales = perType(({ size }) => (size[0] / 2) * unitsPerMillimetre);

function coin(currency: Currency, cents: number, size: CoinTypeRow['size'], rotation: Vector): CoinTypeRow {
  return { currency, cents, size, rotation };
}

function perType<Value>(make: (row: CoinTypeRow) => Value): Readonly<Record<CoinType, Value>> {
  return Object.fromEntries(allCoinTypes.map((type) => [type, make(coinTypes[type])])) as Record<CoinType, Value>;
}
