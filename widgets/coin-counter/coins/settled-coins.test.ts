import { expect, test } from 'vitest';
import { PhysicsTable } from '../../ui/scene/physics-table.fixture.ts';
import { type CoinRecord, generateCoinSet, TABLE_RADIUS } from './coin-set.ts';
import { coinSpecs, currencies } from './coin-types.ts';
import { coinHalfExtents, coinWorld } from './coin-world.ts';

const LONGEST = 900;

/** Drops a set of coins, and returns where each one comes to rest. */
async function drop(coins: readonly CoinRecord[]) {
  const { gravity, ring, ground, coin, mass } = coinWorld;
  const table = await PhysicsTable.create(gravity, ring, ground);
  const bodies = coins.map(({ type, position: [x, y, z] }) => {
    const body = table.add(coin, coinHalfExtents(coinSpecs[type]), mass);
    body.setTranslation({ x, y, z }, true);
    return body;
  });
  for (let step = 0; step < LONGEST && bodies.some((body) => !body.isSleeping()); step += 1) table.world.step();
  return bodies.map((body, index) => {
    const { x, y, z } = body.translation();
    return { x, y, z, isResting: body.isSleeping(), radius: coinSpecs[coins[index]!.type].radius };
  });
}

test('fifteen dropped coins come to rest on the table, and rarely cover the middle of another coin', async () => {
  const sets = await Promise.all(
    Array.from({ length: 30 }, (_, index) => drop(generateCoinSet(15, currencies[index % 3]!, 'both').coins)),
  );
  const coins = sets.flat();
  expect(coins.every(({ isResting }) => isResting)).toBe(true);
  expect(coins.every(({ x, y, z }) => y > 0 && Math.hypot(x, z) < TABLE_RADIUS)).toBe(true);
  const hidden = sets.flatMap((set) =>
    set.filter((coin) =>
      set.some(({ x, y, z, radius }) => y > coin.y && Math.hypot(x - coin.x, z - coin.z) < 0.6 * radius),
    ),
  );
  expect(hidden.length / coins.length).toBeLessThan(0.03);
});
