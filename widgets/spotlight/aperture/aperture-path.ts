import type { Point } from '#common';
import type { ApertureSize } from './aperture.ts';
import { drawShapePath, type PathSink } from './shape-paths.ts';
import type { SpotlightShape } from './spotlight-remote-state.ts';

/** CSS pixels. */
export const cornerRadius = 6;

export type SpotlightSink = PathSink & Pick<CanvasPath, 'arc' | 'roundRect'>;

interface Outline {
  shape: SpotlightShape;
  size: ApertureSize;
  /** Device pixels for a CSS pixel. */
  scale: number;
  /** How far outside the spot's edge the outline runs, in CSS pixels. */
  offset?: number;
}

/** Adds a spot's outline to a path, around a centre in device pixels. */
export function traceSpotlightPath(sink: SpotlightSink, { x, y }: Point, outline: Outline): void {
  const { shape, size, scale, offset = 0 } = outline;
  const grown = (length: number) => Math.max(0, length + 2 * offset) * scale;
  if (shape === 'circle') {
    const radius = grown(2 * size.radius) / 2;
    sink.moveTo(x + radius, y);
    sink.arc(x, y, radius, 0, 2 * Math.PI);
    sink.closePath();
    return;
  }
  const width = grown(size.width);
  const height = grown(size.height);
  if (shape !== 'square') drawShapePath(sink, shape, x, y, width, height);
  else sink.roundRect(x - width / 2, y - height / 2, width, height, cornerOf(scale, offset));
}

function cornerOf(scale: number, offset: number): number {
  return offset === 0 ? Math.max(cornerRadius * scale, 4) : Math.max(0, (cornerRadius + offset) * scale);
}
