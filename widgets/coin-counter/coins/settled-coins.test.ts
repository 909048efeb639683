import { ColliderDesc, init, type RigidBody, RigidBodyDesc, World } from '@dimforge/rapier3d-compat';
import { expect, test } from 'vitest';
import { ringBoxes } from '../../ui/scene/ring-boxes.ts';
import { type CoinRecord, generateCoinSet, TABLE_RADIUS } from './coin-set.ts';
import { coinSpecs, currencies } from './coin-types.ts';
import { coinHalfExtents, coinWorld } from './coin-world.ts';

const LONGEST = 900;

/** Lets a set fall on the table of the scene, without the scene, until all coins rest. */
function drop(coins: readonly CoinRecord[]) {
  const { gravity, ring, ground, coin, mass } = coinWorld;
  const world = new World({ x: 0, y: -gravity, z: 0 });
  const table = world.createRigidBody(RigidBodyDesc.fixed());
  const top = ColliderDesc.cuboid(100, 5, 100).setTranslation(0, -5, 0);
  world.createCollider(top.setFriction(ground.friction).setRestitution(ground.restitution), table);
  for (const { position, turn, halfExtents } of ringBoxes(ring)) {
    const wall = ColliderDesc.cuboid(...halfExtents)
      .setTranslation(...position)
      .setRotation({ x: 0, y: Math.sin(turn / 2), z: 0, w: Math.cos(turn / 2) });
    world.createCollider(wall.setRestitution(1).setFriction(0), table);
  }
  const bodies = coins.map(({ type, position }) => {
    const body = world.createRigidBody(
      RigidBodyDesc.dynamic()
        .setTranslation(...position)
        .setLinearDamping(coin.linearDamping)
        .setAngularDamping(coin.angularDamping),
    );
    const box = ColliderDesc.cuboid(...coinHalfExtents(coinSpecs[type])).setMass(mass);
    world.createCollider(box.setRestitution(coin.restitution).setFriction(coin.friction), body);
    return body;
  });
  for (let step = 0; step < LONGEST && bodies.some((body) => !body.isSleeping()); step += 1) world.step();
  const places = bodies.map((body, index) => ({ ...placeOf(body), radius: coinSpecs[coins[index]!.type].radius }));
  world.free();
  return places;
}

function placeOf(body: RigidBody) {
  const { x, y, z } = body.translation();
  return { x, y, z, isResting: body.isSleeping() };
}

test('fifteen coins come to rest on the table, and hardly ever does one hide the middle of another', async () => {
  await init();
  const sets = Array.from({ length: 30 }, (_, index) =>
    drop(generateCoinSet(15, currencies[index % 3]!, 'both').coins),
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
