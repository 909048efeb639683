import type { Rect } from '#common';
import type { Display } from '#platform/shell';

/**
 * Returns a text that changes when a display is added, removed or moved, or changes its size or scale. Ignores work
 * areas.
 */
export function topologySignature(displays: readonly Display[]): string {
  return displays
    .map(({ id, bounds, scaleFactor }) => `${id}:${numbers(bounds)},${scaleFactor}`)
    .sort()
    .join('|');
}

/** Like `topologySignature`, but includes the work areas and the display for the suite's windows. */
export function buildTopologySignature(displays: readonly Display[], target: Display): string {
  const each = displays.map(
    ({ id, bounds, workArea, scaleFactor }) => `${id}:${numbers(bounds)}:${numbers(workArea)}:${scaleFactor}`,
  );
  return `${each.sort().join('|')}|target:${target.id}`;
}

function numbers({ x, y, width, height }: Rect): string {
  return `${x},${y},${width},${height}`;
}
