import type { Point } from '#common';
import type { ApertureSize } from './aperture.ts';
import { drawShapePath, type PathSink } from './shape-paths.ts';
import type { SpotlightShape } from './spotlight-remote-state.ts';

/** In CSS pixels. */
export const cornerRadius = 6;

export type SpotlightSink = PathSink & Pick<CanvasPath, 'arc' | 'roundRect'>;

interface Outline {
  shape: SpotlightShape;
  size: ApertureSize;
  /** Device pixels per CSS pixel. */
  scale: number;
  /** Distance in CSS pixels between the spot's edge and the outline, which is outside. */
  offset?: number;
}

/** Adds a spot's outline to a path. The centre is in device pixels. */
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
