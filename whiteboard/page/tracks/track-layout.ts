import type { Subtrack } from '#whiteboard';

/** The position and height of each track (style pixels). */
export const rulerHeight = 28;
export const tracks = {
  canvas: { top: 34, height: 84 },
  audio: { top: 124, height: 52 },
} as const;
export type TrackName = keyof typeof tracks;
export const timelineHeight = 182;

/** Space before the first frame, so that the playhead is visible there. */
const margin = 14;

/** Space after the last frame for its time. */
const endMargin = 44;

const thickestLine = 40;
const minWidth = 4;

export interface Bounds {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
}

export function xOf(frame: number, scale: number): number {
  return margin + frame * scale;
}

export function widthOf(framesCount: number, scale: number): number {
  return xOf(framesCount, scale) + endMargin;
}

export function frameAt(x: number, scale: number): number {
  return (x - margin) / scale;
}

/** The scale at which all frames are in view. */
export function scaleFor(framesCount: number, width: number): number {
  return (width - margin - endMargin) / Math.max(1, framesCount);
}

export function linesIn(subtracks: readonly Subtrack[]): number {
  return subtracks.reduce((lines, { zPosition }) => Math.max(lines, zPosition + 1), 1);
}

/**
 * The rectangle of a subtrack. A higher position is further up. If there are only a few lines, they stand in the middle
 * of the track.
 */
export function placeOf({ isAudio, visualRange, zPosition }: Subtrack, lines: number, scale: number): Bounds {
  const track = isAudio ? tracks.audio : tracks.canvas;
  const line = Math.min(thickestLine, track.height / lines);
  const bottom = track.top + (track.height + line * lines) / 2;
  const gap = Math.min(2, line / 5);
  return {
    left: xOf(visualRange.offset, scale),
    top: bottom - (zPosition + 1) * line + gap / 2,
    width: Math.max(minWidth, visualRange.duration * scale - 1),
    height: line - gap,
  };
}

/**
 * The subtrack at a point, or the nearest within `reach`. If several overlap there, it is the shortest, which couldn't
 * be selected otherwise.
 */
export function subtrackAt(
  subtracks: readonly Subtrack[],
  { x, y }: { x: number; y: number },
  scale: number,
  reach: number,
): Subtrack | undefined {
  const lines = linesIn(subtracks);
  let nearest: { subtrack: Subtrack; distance: number; width: number } | undefined;
  for (const subtrack of subtracks) {
    const { left, top, width, height } = placeOf(subtrack, lines, scale);
    const distance = Math.max(left - x, x - left - width, 0) + Math.max(top - y, y - top - height, 0);
    if (distance > reach) continue;
    if (nearest && (distance > nearest.distance || (distance === nearest.distance && width >= nearest.width))) continue;
    nearest = { subtrack, distance, width };
  }
  return nearest?.subtrack;
}
