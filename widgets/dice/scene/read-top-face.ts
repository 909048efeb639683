export interface Quaternion {
  x: number;
  y: number;
  z: number;
  w: number;
}

/**
 * The values of the sides, with their directions relative to the die. If two sides are equally high, the first one
 * counts.
 */
const faces: readonly [value: number, normal: readonly [x: number, y: number, z: number]][] = [
  [5, [0, 1, 0]],
  [2, [0, -1, 0]],
  [6, [0, 0, 1]],
  [1, [0, 0, -1]],
  [4, [1, 0, 0]],
  [3, [-1, 0, 0]],
];

/** Returns the value of the side that faces up. */
export function readTopFace(orientation: Quaternion): number {
  const heights = axisHeights(orientation);
  let top = 0;
  let highest = Number.NEGATIVE_INFINITY;
  for (const [value, normal] of faces) {
    const height = normal[0] * heights[0] + normal[1] * heights[1] + normal[2] * heights[2];
    if (height <= highest) continue;
    top = value;
    highest = height;
  }
  return top;
}

/** Whether the die lies flat, within five degrees. A die that leans on something shows no clear result. */
export function liesFlat(orientation: Quaternion): boolean {
  return axisHeights(orientation).some((height) => Math.abs(height) > 0.996);
}

/** The vertical component of each of the die's axes in an orientation. */
function axisHeights({ x, y, z, w }: Quaternion) {
  return [2 * (x * y + w * z), 1 - 2 * (x * x + z * z), 2 * (y * z - w * x)] as const;
}
