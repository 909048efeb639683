import { ColliderDesc, init, type RigidBody, RigidBodyDesc, World } from '@dimforge/rapier3d-compat';
import { type Ring, ringBoxes } from './ring-boxes.ts';

interface Material {
  restitution: number;
  friction: number;
}

interface Thing extends Material {
  linearDamping: number;
  angularDamping: number;
}

/** A scene's table without the scene, so that tests can simulate many throws quickly. */
export class PhysicsTable {
  readonly world: World;

  private constructor(world: World) {
    this.world = world;
  }

  static async create(gravity: number, ring: Ring, ground?: Material): Promise<PhysicsTable> {
    await init();
    const table = new PhysicsTable(new World({ x: 0, y: -gravity, z: 0 }));
    const { world } = table;
    const fixed = world.createRigidBody(RigidBodyDesc.fixed());
    const top = ColliderDesc.cuboid(100, 5, 100).setTranslation(0, -5, 0);
    if (ground) top.setFriction(ground.friction).setRestitution(ground.restitution);
    world.createCollider(top, fixed);
    for (const { position, turn, halfExtents } of ringBoxes(ring)) {
      const wall = ColliderDesc.cuboid(...halfExtents)
        .setTranslation(...position)
        .setRotation({ x: 0, y: Math.sin(turn / 2), z: 0, w: Math.cos(turn / 2) });
      world.createCollider(wall.setRestitution(1).setFriction(0), fixed);
    }
    return table;
  }

  /** Adds a box to the simulation. */
  add(thing: Thing, halfExtents: readonly [number, number, number], mass?: number): RigidBody {
    const { linearDamping, angularDamping, restitution, friction } = thing;
    const body = this.world.createRigidBody(
      RigidBodyDesc.dynamic().setLinearDamping(linearDamping).setAngularDamping(angularDamping),
    );
    const box = ColliderDesc.cuboid(...halfExtents)
      .setRestitution(restitution)
      .setFriction(friction);
    this.world.createCollider(mass === undefined ? box : box.setMass(mass), body);
    return body;
  }
}
