import { TABLE_RADIUS } from './coin-set.ts';
import type { CoinSpec } from './coin-types.ts';

/** The table and the coins, as the physics engine knows them. */
export const coinWorld = {
  gravity: 40,
  ring: { radius: TABLE_RADIUS, height: 30, segments: 12 },
  ground: { friction: 0.5, restitution: 0 },
  coin: { restitution: 0.1, friction: 1, linearDamping: 0.6, angularDamping: 0.8 },
  mass: 20,
} as const;

/** A coin is a flat box, a little narrower than it looks. */
export function coinHalfExtents({ radius, thickness }: CoinSpec): [width: number, height: number, depth: number] {
  return [0.95 * radius, thickness, 0.95 * radius];
}
