import { type Piece, trace } from './ink/outline.ts';

/** How a path runs: as the text of an SVG path, as inked pieces, or as it is made step by step. */
export type PathSource = string | readonly Piece[] | ((path: CanvasPath) => void);

const sources = new WeakMap<Path2D, PathSource>();

/**
 * A path of an object that stays. The browser never tells how a path runs, and a PDF must know: what is drawn with others
 * comes into it as a picture.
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
