import {
  type CoinSide,
  type CoinType,
  type Currency,
  coinCents,
  coinSpecs,
  coinTypesForCurrency,
  type Vector,
} from './coin-types.ts';

/** A coin of a set, and where it starts to fall. */
export interface CoinRecord {
  type: CoinType;
  /** Starting point. The table's surface is at height 0. */
  position: Vector;
  rotation: Vector;
}

export interface CoinSet {
  coins: CoinRecord[];
  /** In the currency's main unit. */
  total: number;
}

/** Radius of the wall around the table. */
export const TABLE_RADIUS = 5;
const MARGIN = 0.25;
const ATTEMPTS = 25;
const HEIGHT_FOR_EACH_COIN = 0.6;

/** Creates a random set of coins. Each one has its own position and shows heads or tails. */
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

/**
 * Tries several random positions and returns the one that is farthest from the other coins. With more coins it may be
 * higher.
 */
export function placeCoin(placed: readonly Vector[], radius: number): Vector {
  let best: Vector = [0, 0, 0];
  let maxRoom = -1;
  for (let attempt = 0; attempt < ATTEMPTS; attempt += 1) {
    const angle = Math.random() * 2 * Math.PI;
    const distance = Math.random() * (TABLE_RADIUS - radius - MARGIN);
    const height = ((attempt * placed.length) / ATTEMPTS) * HEIGHT_FOR_EACH_COIN;
    const place: Vector = [Math.cos(angle) * distance, height, Math.sin(angle) * distance];
    const room = Math.min(...placed.map(([x, , z]) => Math.hypot(x - place[0], z - place[2])));
    if (room <= maxRoom) continue;
    best = place;
    maxRoom = room;
  }
  return best;
}

/** Rotation that makes a coin's model show heads or tails. */
export function coinRotation(type: CoinType, side: CoinSide): Vector {
  const heads = side === 'both' ? Math.random() < 0.5 : side === 'heads';
  const [x, y, z] = coinSpecs[type].rotation;
  return [x + Math.PI, heads ? y + Math.PI : y, z];
}
