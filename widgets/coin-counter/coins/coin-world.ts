import { TABLE_RADIUS } from './coin-set.ts';
import type { CoinSpec } from './coin-types.ts';

/** Parameters of the physics simulation for the table and the coins. */
export const coinWorld = {
  gravity: 40,
  ring: { radius: TABLE_RADIUS, height: 30, segments: 12 },
  ground: { friction: 0.5, restitution: 0 },
  coin: { restitution: 0.1, friction: 1, linearDamping: 0.6, angularDamping: 0.8 },
  mass: 20,
} as const;

/** In the simulation a coin is a flat box that is slightly smaller than its model. */
export function coinHalfExtents({ radius, thickness }: CoinSpec): [width: number, height: number, depth: number] {
  return [0.95 * radius, thickness, 0.95 * radius];
}
