/** Length of a path. `size`: how many numbers describe each of its points. The first two are the point's position. */
export function pathLength(path: readonly number[], size = 2): number {
  let length = 0;
  for (let at = size; at < path.length; at += size) {
    length += Math.hypot(path[at]! - path[at - size]!, path[at + 1]! - path[at + 1 - size]!);
  }
  return length;
}
