import {
  type CoinSide,
  type CoinType,
  type Currency,
  coinCents,
  coinSpecs,
  coinTypesForCurrency,
  type Vector,
} from './coin-types.ts';

/** One coin of a set. */
export interface CoinRecord {
  type: CoinType;
  /** Where it is let go; the surface of the table is at height 0. */
  position: Vector;
  rotation: Vector;
}

export interface CoinSet {
  coins: CoinRecord[];
  /** In the currency's main unit. */
  total: number;
}

/** The radius of the wall round the table. */
export const TABLE_RADIUS = 5;
const MARGIN = 0.25;
const ATTEMPTS = 25;
const HEIGHT_FOR_EACH_COIN = 0.6;

/** Draws a random set, each coin with a place of its own and a side. */
export function generateCoinSet(count: number, currency: Currency, side: CoinSide): CoinSet {
  const types = coinTypesForCurrency(currency);
  const coins: CoinRecord[] = [];
  for (let index = 0; index < count; index += 1) {
    const type = types[Math.floor(Math.random() * types.length)]!;
    const placed = coins.map(({ position }) => position);
    coins.push({
      type,
      position: placeCoin(placed, coinSpecs[type].radius),
      rotation: coinRotation(type, side),
    });
  }
  return { coins, total: coins.reduce((cents, { type }) => cents + coinCents(type), 0) / 100 };
}

/** Of some random places, the one with the most room around it. The more coins lie there, the higher it may start. */
export function placeCoin(placed: readonly Vector[], radius: number): Vector {
  let best: Vector = [0, 0, 0];
  let mostRoom = -1;
  for (let attempt = 0; attempt < ATTEMPTS; attempt += 1) {
    const angle = Math.random() * 2 * Math.PI;
    const distance = Math.random() * (TABLE_RADIUS - radius - MARGIN);
    const height = ((attempt * placed.length) / ATTEMPTS) * HEIGHT_FOR_EACH_COIN;
    const place: Vector = [Math.cos(angle) * distance, height, Math.sin(angle) * distance];
    const room = Math.min(...placed.map(([x, , z]) => Math.hypot(x - place[0], z - place[2])));
    if (room <= mostRoom) continue;
    best = place;
    mostRoom = room;
  }
  return best;
}

/** The angles at which the model of a coin shows the wanted side. */
export function coinRotation(type: CoinType, side: CoinSide): Vector {
  const heads = side === 'both' ? Math.random() < 0.5 : side === 'heads';
  const [x, y, z] = coinSpecs[type].rotation;
  return [x + Math.PI, heads ? y + Math.PI : y, z];
}
