/*
 * Tests the reading of dice and then whole throws in a physics simulation without a scene. The
 * first test turns a die by known angles and compares the number on top. The second throws eight
 * dice 120 times, steps the world until `SettleDetector` is content, and checks how they lie and
 * how often each number comes up. Every second round begins with awkward positions that force dice
 * to be thrown again.
 */
import { Euler, Quaternion } from 'three';
import { expect, test } from 'vitest';
import { PhysicsTable } from '../../ui/scene/physics-table.fixture.ts';
import { readTopFace } from './read-top-face.ts';
import { SettleDetector } from './settle-detector.ts';
import { diceWorld, throwDice } from './throw-dice.ts';

const quarter = Math.PI / 2;

// The angles are in radians around x, y and z. A quarter turn around x moves the top side, 5, to
// the front and the back side, 1, to the top.
test.each([
  ['in its initial position', [0, 0, 0], 5],
  ['rolled towards the reader', [quarter, 0, 0], 1],
  ['rolled away', [-quarter, 0, 0], 6],
  ['turned upside down', [2 * quarter, 0, 0], 2],
  ['rolled to the left', [0, 0, quarter], 4],
  ['rolled to the right', [0, 0, -quarter], 3],
  ['turned on the table', [0, 1.2, 0], 5],
  ['tilted slightly', [0.3, 0, 0.2], 5],
])('the top number of a die %s is read correctly', (_, [x, y, z], value) => {
  expect(readTopFace(new Quaternion().setFromEuler(new Euler(x, y, z)))).toBe(value);
});

test('thrown dice always come to rest flat on the table, and all numbers are equally frequent', async () => {
  const { gravity, ring, die, halfExtent, dropHeight } = diceWorld;
  const table = await PhysicsTable.create(gravity, ring);
  const dice = Array.from({ length: 8 }, () => table.add(die, [halfExtent, halfExtent, halfExtent]));
  const detector = new SettleDetector();
  // Indexed by the number on the die, so there are seven entries and index 0 is left out of the
  // statistics.
  const [all, again] = [Array<number>(7).fill(0), Array<number>(7).fill(0)];
  for (let round = 0; round < 120; round += 1) {
    throwDice(dice, dropHeight);
    // In every second round, one die leans on the wall, one lies beside the table and one on another die.
    const [leaning, lost, lower, upper] = dice;
    if (round % 2) {
      leaning!.setTranslation({ x: 0, y: 1.3, z: 6.8 }, true);
      // At x = 12 it is outside the ring's radius of 8, so `throwAgain` drops it from above.
      lost!.setTranslation({ x: 12, y: 1, z: 0 }, true);
      // With a half side of 1, the lower die stands on the table and the upper one exactly on it.
      // A centre at 3 is above the detector's limit of 1.5.
      for (const [body, y] of [[lower!, 1] as const, [upper!, 3] as const]) {
        body.setTranslation({ x: 0, y, z: 0 }, true);
        body.setRotation({ x: 0, y: 0, z: 0, w: 1 }, true);
      }
      // `throwDice` has just given these dice speed, which would carry them out of their places.
      for (const body of [leaning!, lost!, lower!, upper!]) {
        body.setLinvel({ x: 0, y: 0, z: 0 }, true);
        body.setAngvel({ x: 0, y: 0, z: 0 }, true);
      }
    }
    // After a finished round the detector keeps returning false. Without the reset, the loop would
    // run to its limit.
    detector.reset();
    let steps = 0;
    while (!detector.look(dice) && steps < 3000) {
      table.world.step();
      steps += 1;
    }
    expect(steps).toBeLessThan(3000);
    for (const die of dice) {
      const { x, y, z } = die.translation();
      expect(Math.hypot(x, z)).toBeLessThan(ring.radius);
      // The centre of a die that lies flat on the table is at about 1.
      expect(y).toBeLessThan(1.1);
      // Slightly looser than the 0.996 that the detector demands.
      expect(heightOfTop(die.rotation())).toBeGreaterThan(0.99);
      const face = readTopFace(die.rotation());
      // The two that lie on one another often keep the number with which the test has laid them there.
      if (!(round % 2) || (die !== lower && die !== upper)) all[face]! += 1;
      // Counts the lost die separately, to show that `throwAgain` is fair as well. These are 60
      // results, so about 10 for each number.
      if (round % 2 && die === lost) again[face]! += 1;
    }
  }
  // About one in a million runs with fair dice exceeds this.
  expect(unevenness(all)).toBeLessThan(36);
  expect(unevenness(again)).toBeLessThan(36);
});

/**
 * The chi-squared statistic. With 140 expected, counts of 130, 150 and four times 140 give (100 +
 * 100) / 140 = 1.43.
 */
function unevenness([, ...counts]: readonly number[]): number {
  const expected = counts.reduce((sum, count) => sum + count, 0) / 6;
  return counts.reduce((sum, count) => sum + (count - expected) ** 2 / expected, 0);
}

/** How exactly the top side faces up. 1 is straight up. */
function heightOfTop(rotation: { x: number; y: number; z: number; w: number }): number {
  const { x, y, z, w } = rotation;
  return Math.max(
    ...[2 * (x * y + w * z), 1 - 2 * (x * x + z * z), 2 * (y * z - w * x)].map((height) => Math.abs(height)),
  );
}
