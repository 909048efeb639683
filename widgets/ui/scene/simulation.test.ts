import { init } from '@dimforge/rapier3d-compat';
import { Object3D } from 'three';
import { beforeAll, expect, test } from 'vitest';
import { Simulation } from './simulation.ts';

beforeAll(() => init());

const properties = { restitution: 0.5, friction: 0.5, linearDamping: 0, angularDamping: 0 };

/** Drops a box from a height of 10, and returns the height of its object after each frame. */
function drop(frameTime: number, frames: number): number[] {
  const simulation = new Simulation(10);
  const object = new Object3D();
  simulation.add({ halfExtents: [1, 1, 1], position: [0, 10, 0] }, properties, object);
  const heights = Array.from({ length: frames }, () => {
    simulation.advance(frameTime);
    return object.position.y;
  });
  simulation.free();
  return heights;
}

test('an object falls with its body, smoothly and equally fast at any frame rate', () => {
  // The frames of a fast display come between two steps.
  const [slow, fast] = [drop(1 / 20, 20), drop(1 / 240, 240)];
  expect(slow.at(-1)).toBeCloseTo(5, 0);
  expect(fast.at(-1)).toBeCloseTo(slow.at(-1)!, 0);
  const falls = fast.slice(40).map((height, index) => fast[index + 39]! - height);
  expect(Math.min(...falls)).toBeGreaterThan(0);
});
