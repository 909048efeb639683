import { ColliderDesc, type RigidBody, RigidBodyDesc, World } from '@dimforge/rapier3d-compat';
import { type Object3D, Quaternion, Vector3 } from 'three';
import { Emitter } from '#common';
import type { Vector } from './vector.ts';

/** Duration of a step (seconds). It is always the same, so that a throw doesn't depend on the frame rate. */
const STEP = 1 / 60;

/** How firmly bodies are pushed apart. At the engine's own 30, a pile of coins can tremble for a minute. */
const CONTACT_FREQUENCY = 20;

/** How much the simulation catches up after a pause between two frames (seconds). */
const MAX_DELAY = 0.5;

export interface Material {
  restitution: number;
  friction: number;
}

export interface BodyProperties extends Material {
  linearDamping: number;
  angularDamping: number;
}

export interface Box {
  halfExtents: Vector;
  position?: Vector;
  /** Rotation around the vertical axis. */
  turn?: number;
  /** By default it follows from the size. */
  mass?: number;
}

/** An object of the scene that moves with a body. */
interface Follower {
  object: Object3D;
  /** Where the body was before the last step. */
  position: Vector3;
  orientation: Quaternion;
}

/** Boxes that fall, collide and come to rest. The physics engine must have been initialized. */
export class Simulation extends Emitter<{ step: [] }> {
  readonly #gravity: number;
  readonly #followers = new Map<RigidBody, Follower>();
  #world: World | undefined;
  /** Time that has passed since the last step (seconds). */
  #time = 0;

  constructor(gravity: number) {
    super();
    this.#gravity = gravity;
  }

  /** Created only when it is used, because React may discard a new scene without telling it. */
  get world(): World {
    if (!this.#world) {
      this.#world = new World({ x: 0, y: -this.#gravity, z: 0 });
      this.#world.integrationParameters.contact_natural_frequency = CONTACT_FREQUENCY;
    }
    return this.#world;
  }

  /** Adds boxes that never move. */
  addFixed(boxes: readonly Box[], material?: Material): RigidBody {
    const body = this.world.createRigidBody(RigidBodyDesc.fixed());
    for (const box of boxes) {
      const { position = [0, 0, 0], turn = 0 } = box;
      const collider = colliderOf(box, material)
        .setTranslation(...position)
        .setRotation({ x: 0, y: Math.sin(turn / 2), z: 0, w: Math.cos(turn / 2) });
      this.world.createCollider(collider, body);
    }
    return body;
  }

  /** Adds a box that falls. If an object is given, it moves with the box. */
  add(box: Omit<Box, 'turn'>, properties: BodyProperties, object?: Object3D): RigidBody {
    const { linearDamping, angularDamping } = properties;
    const body = this.world.createRigidBody(
      RigidBodyDesc.dynamic()
        .setTranslation(...(box.position ?? [0, 0, 0]))
        .setLinearDamping(linearDamping)
        .setAngularDamping(angularDamping),
    );
    this.world.createCollider(colliderOf(box, properties), body);
    if (object) {
      const position = new Vector3().copy(body.translation());
      this.#followers.set(body, { object, position, orientation: new Quaternion() });
    }
    return body;
  }

  remove(body: RigidBody): void {
    this.#followers.delete(body);
    // After `free` there is nothing to remove.
    this.#world?.removeRigidBody(body);
  }

  free(): void {
    this.#followers.clear();
    this.#world?.free();
    this.#world = undefined;
  }

  /** Whether anything that is shown moves. */
  get isMoving(): boolean {
    return [...this.#followers.keys()].some((body) => !body.isSleeping());
  }

  /** Simulates this time (seconds), and moves the objects. */
  advance(time: number): void {
    this.#time += Math.min(time, MAX_DELAY);
    for (; this.#time >= STEP; this.#time -= STEP) {
      for (const [body, { position, orientation }] of this.#followers) {
        position.copy(body.translation());
        orientation.copy(body.rotation());
      }
      this.world.step();
      this.emit('step');
    }
    // A frame is usually drawn between two steps.
    const share = this.#time / STEP;
    for (const [body, { object, position, orientation }] of this.#followers) {
      object.position.copy(position).lerp(body.translation(), share);
      object.quaternion.copy(orientation).slerp(new Quaternion().copy(body.rotation()), share);
    }
  }
}

function colliderOf({ halfExtents, mass }: Box, material: Material | undefined): ColliderDesc {
  const collider = ColliderDesc.cuboid(...halfExtents);
  if (material) collider.setRestitution(material.restitution).setFriction(material.friction);
  return mass === undefined ? collider : collider.setMass(mass);
}
