import type { Rect } from '#common';
import type { Display } from '#platform/shell';

/** A text that changes when a display comes, goes, moves or changes its size or scale. Work areas don't count. */
export function topologySignature(displays: readonly Display[]): string {
  return displays
    .map(({ id, bounds, scaleFactor }) => `${id}:${numbers(bounds)},${scaleFactor}`)
    .sort()
    .join('|');
}

/** The same with the work areas and the display that the suite's windows belong on. */
export function buildTopologySignature(displays: readonly Display[], target: Display): string {
  const each = displays.map(
    ({ id, bounds, workArea, scaleFactor }) => `${id}:${numbers(bounds)}:${numbers(workArea)}:${scaleFactor}`,
  );
  return `${each.sort().join('|')}|target:${target.id}`;
}

function numbers({ x, y, width, height }: Rect): string {
  return `${x},${y},${width},${height}`;
}
