import type { Quaternion } from './read-top-face.ts';

interface Vector {
  x: number;
  y: number;
  z: number;
}

/** The part of the physics engine's rigid body that is needed for dice. */
export interface DieBody {
  setTranslation(place: Vector, wakeUp: boolean): void;
  setRotation(orientation: Quaternion, wakeUp: boolean): void;
  setLinvel(velocity: Vector, wakeUp: boolean): void;
  setAngvel(velocity: Vector, wakeUp: boolean): void;
  wakeUp(): void;
  translation(): Vector;
  linvel(): Vector;
  angvel(): Vector;
  rotation(): Quaternion;
}

/** The bodies of the dice in their order. An entry is null until its die has been created. */
export type DieBodies = (DieBody | null)[];

/** Parameters of the physics simulation for the table and the dice. */
export const diceWorld = {
  gravity: 30,
  ring: { radius: 8, height: 20, segments: 24 },
  die: { restitution: 0.75, friction: 0.5, linearDamping: 0.1, angularDamping: 0.1 },
  /** Half the side length of a die. */
  halfExtent: 1,
  dropHeight: 12,
} as const;

/** Places the dice above a ring with random orientations, and throws them upwards and outwards with a spin. */
export function throwDice(bodies: readonly DieBody[], dropHeight: number): void {
  for (const [index, body] of bodies.entries()) {
    const { x, z } = ringPosition(index, bodies.length, { jitter: 0.3 });
    const distance = Math.hypot(x, z);
    const [outX, outZ] = [x / distance, z / distance];
    const outwards = 5 + 2 * Math.random();
    const aside = centred(2.5);
    body.setTranslation({ x, y: dropHeight + 0.5 * index + 2 * Math.random(), z }, true);
    body.setRotation(randomQuaternion(), true);
    body.setLinvel(
      { x: outwards * outX - aside * outZ, y: 7 + 2 * Math.random(), z: outwards * outZ + aside * outX },
      true,
    );
    body.setAngvel({ x: centred(20), y: centred(20), z: centred(20) }, true);
    body.wakeUp();
  }
}

/** Throws a single die again: up and towards the centre or, if it has left the table, from above. */
export function throwAgain(body: DieBody): void {
  const { x, z } = body.translation();
  if (!isOnTable(body)) body.setTranslation({ x: centred(4), y: diceWorld.dropHeight, z: centred(4) }, true);
  const inwards = isOnTable(body) ? -0.4 : 0;
  body.setLinvel({ x: inwards * x + centred(2), y: 13 + 3 * Math.random(), z: inwards * z + centred(2) }, true);
  body.setAngvel({ x: centred(60), y: centred(60), z: centred(60) }, true);
}

export function isOnTable(body: DieBody): boolean {
  const { x, y, z } = body.translation();
  return Math.hypot(x, z) < diceWorld.ring.radius && y > 0;
}

/** Returns a test for whether a die moves or rotates faster than a limit. */
export function isFasterThan(limit: number): (body: DieBody) => boolean {
  return (body) => length(body.linvel()) >= limit || length(body.angvel()) >= limit;
}

/** Positions of the dice at equal angles on a ring, which is larger for more dice. */
export function ringPosition(index: number, count: number, { jitter = 0, centreSingle = false } = {}) {
  const dice = Math.max(count, 1);
  const radius = centreSingle && dice === 1 ? 0 : Math.min(0.8 * dice + 1.5, 5.5);
  const angle = (index / dice) * 2 * Math.PI;
  return { x: radius * Math.cos(angle) + centred(jitter), z: radius * Math.sin(angle) + centred(jitter) };
}

/** A random orientation. All are equally likely (Shoemake's method). */
export function randomQuaternion(): Quaternion {
  const share = Math.random();
  const [one, other] = [2 * Math.PI * Math.random(), 2 * Math.PI * Math.random()];
  const [near, far] = [Math.sqrt(1 - share), Math.sqrt(share)];
  return { x: near * Math.sin(one), y: near * Math.cos(one), z: far * Math.sin(other), w: far * Math.cos(other) };
}

/** A random number between half the width below and above 0. */
function centred(width: number): number {
  return (Math.random() - 0.5) * width;
}

function length({ x, y, z }: Vector): number {
  return Math.hypot(x, y, z);
}
