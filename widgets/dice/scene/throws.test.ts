import { ColliderDesc, init, RigidBodyDesc, World } from '@dimforge/rapier3d-compat';
import { Euler, Quaternion } from 'three';
import { beforeAll, describe, expect, test } from 'vitest';
import { ringBoxes } from '../../ui/scene/ring-boxes.ts';
import { readTopFace } from './read-top-face.ts';
import { SettleDetector } from './settle-detector.ts';
import { diceWorld, throwDice } from './throw-dice.ts';

const quarter = Math.PI / 2;

test.each([
  ['as it was made', [0, 0, 0], 5],
  ['rolled towards the reader', [quarter, 0, 0], 1],
  ['rolled away', [-quarter, 0, 0], 6],
  ['rolled over', [2 * quarter, 0, 0], 2],
  ['rolled to the left', [0, 0, quarter], 4],
  ['rolled to the right', [0, 0, -quarter], 3],
  ['turned where it lies', [0, 1.2, 0], 5],
  ['leaning a little', [0.3, 0, 0.2], 5],
])('a die %s shows its top', (_, [x, y, z], value) => {
  expect(readTopFace(new Quaternion().setFromEuler(new Euler(x, y, z)))).toBe(value);
});

/** The table of the scene, without the scene. */
function table(count: number) {
  const { gravity, ring, die, halfExtent } = diceWorld;
  const world = new World({ x: 0, y: -gravity, z: 0 });
  const ground = world.createRigidBody(RigidBodyDesc.fixed());
  world.createCollider(ColliderDesc.cuboid(100, 1, 100).setTranslation(0, -1, 0), ground);
  for (const { position, turn, halfExtents } of ringBoxes(ring)) {
    const wall = ColliderDesc.cuboid(...halfExtents)
      .setTranslation(...position)
      .setRotation({ x: 0, y: Math.sin(turn / 2), z: 0, w: Math.cos(turn / 2) });
    world.createCollider(wall.setRestitution(1).setFriction(0), ground);
  }
  const dice = Array.from({ length: count }, () => {
    const body = world.createRigidBody(
      RigidBodyDesc.dynamic().setLinearDamping(die.linearDamping).setAngularDamping(die.angularDamping),
    );
    const cube = ColliderDesc.cuboid(halfExtent, halfExtent, halfExtent);
    world.createCollider(cube.setRestitution(die.restitution).setFriction(die.friction), body);
    return body;
  });
  return { world, dice };
}

describe('many throws', () => {
  beforeAll(() => init());

  test('all come to rest flat on the table, and every number comes up as often as the others', () => {
    const counts = [0, 0, 0, 0, 0, 0, 0];
    const detector = new SettleDetector();
    const { world, dice } = table(8);
    const throws = 60;
    for (let round = 0; round < throws; round += 1) {
      throwDice(dice, diceWorld.dropHeight);
      detector.reset();
      let frames = 0;
      while (!detector.look(dice)) {
        world.step();
        frames += 1;
        expect(frames).toBeLessThan(1200);
      }
      for (const die of dice) {
        const { x, y, z } = die.translation();
        expect(Math.hypot(x, z)).toBeLessThan(diceWorld.ring.radius);
        const value = readTopFace(die.rotation());
        counts[value]! += 1;
        // Lying flat, or on another die.
        if (y < 1.1) expect(heightOfTop(die.rotation())).toBeGreaterThan(0.99);
      }
    }
    const expected = (throws * dice.length) / 6;
    const deviation = counts.slice(1).reduce((sum, count) => sum + (count - expected) ** 2 / expected, 0);
    // One fair run in a million goes beyond this.
    expect(deviation).toBeLessThan(36);
    world.free();
  });
});

/** How straight up the highest side looks. */
function heightOfTop(rotation: { x: number; y: number; z: number; w: number }): number {
  const { x, y, z, w } = rotation;
  return Math.max(
    ...[2 * (x * y + w * z), 1 - 2 * (x * x + z * z), 2 * (y * z - w * x)].map((height) => Math.abs(height)),
  );
}
