export interface Ring {
  radius: number;
  height: number;
  segments: number;
}

export interface RingBox {
  position: [x: number, y: number, z: number];
  /** Rotation around the vertical axis. */
  turn: number;
  halfExtents: [width: number, height: number, depth: number];
}

/** Dice and coins bounce off the wall without losing speed. */
export const wallMaterial = { restitution: 1, friction: 0 } as const;

const THICKNESS = 0.2;

/** A round wall that consists of boxes. */
export function ringBoxes({ radius, height, segments }: Ring): RingBox[] {
  const halfWidth = radius * Math.sin(Math.PI / segments);
  return Array.from({ length: segments }, (_, index) => {
    const angle = ((index + 0.5) / segments) * 2 * Math.PI;
    return {
      position: [radius * Math.cos(angle), height / 2, radius * Math.sin(angle)],
      turn: Math.PI / 2 - angle,
      halfExtents: [halfWidth, height / 2, THICKNESS / 2],
    };
  });
}
