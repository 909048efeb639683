import { type Piece, trace } from './ink/outline.ts';

/** What a path is made from: the text of an SVG path, inked pieces, or a function that draws it. */
export type PathSource = string | readonly Piece[] | ((path: CanvasPath) => void);

const sources = new WeakMap<Path2D, PathSource>();

/**
 * Creates a path and remembers its source. A PDF needs that, since browsers don't tell how a path runs: objects drawn
 * with other paths are exported as pictures.
 */
export function pathFrom(source: PathSource): Path2D {
  const path = new Path2D(typeof source === 'string' ? source : undefined);
  if (typeof source === 'function') source(path);
  else if (typeof source !== 'string') for (const piece of source) trace(path, piece);
  sources.set(path, source);
  return path;
}

export function sourceOf(path: Path2D): PathSource | undefined {
  return sources.get(path);
}
