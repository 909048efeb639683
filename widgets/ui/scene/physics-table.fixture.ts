/*
 * Builds a physics world with a flat ground and a ring wall, which the caller steps through
 * `world`.
 */
import { init, type RigidBody, type World } from '@dimforge/rapier3d-compat';
import { type Ring, ringBoxes, wallMaterial } from './ring-boxes.ts';
import { type BodyProperties, type Material, Simulation } from './simulation.ts';

/** A scene's table without the scene, so that tests can simulate many throws quickly. */
export class PhysicsTable {
  readonly #simulation: Simulation;

  private constructor(simulation: Simulation) {
    this.#simulation = simulation;
  }

  static async create(gravity: number, ring: Ring, ground?: Material): Promise<PhysicsTable> {
    // The engine must be loaded before `Simulation` creates its world.
    await init();
    const simulation = new Simulation(gravity);
    // Centred at -5 with half height 5, so the top lies at 0, where the wall begins.
    simulation.addFixed([{ halfExtents: [100, 5, 100], position: [0, -5, 0] }], ground);
    simulation.addFixed(ringBoxes(ring), wallMaterial);
    return new PhysicsTable(simulation);
  }

  get world(): World {
    return this.#simulation.world;
  }

  /** Adds a box to the simulation. */
  add(properties: BodyProperties, halfExtents: readonly [number, number, number], mass?: number): RigidBody {
    // Without a position the box starts at the origin, half sunk into the ground, until the caller
    // moves it.
    return this.#simulation.add({ halfExtents, ...(mass !== undefined && { mass }) }, properties);
  }
}
