/** A point, a size or a direction in a scene. */
export type Vector = readonly [x: number, y: number, z: number];
