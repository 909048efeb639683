export interface Quaternion {
  x: number;
  y: number;
  z: number;
  w: number;
}

/** What each side of the die shows, in the die's own frame. Of two that lie equally high, the earlier is read. */
const faces: readonly [value: number, normal: readonly [x: number, y: number, z: number]][] = [
  [5, [0, 1, 0]],
  [2, [0, -1, 0]],
  [6, [0, 0, 1]],
  [1, [0, 0, -1]],
  [4, [1, 0, 0]],
  [3, [-1, 0, 0]],
];

/** The number on the side that looks up most. */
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

/** Whether one side looks straight up, within five degrees: a die that leans on something shows two. */
export function liesFlat(orientation: Quaternion): boolean {
  return axisHeights(orientation).some((height) => Math.abs(height) > 0.996);
}

/** The height of each of the die's own axes, when the die is turned like this. */
function axisHeights({ x, y, z, w }: Quaternion) {
  return [2 * (x * y + w * z), 1 - 2 * (x * x + z * z), 2 * (y * z - w * x)] as const;
}
