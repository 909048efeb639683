import type { Point, Rect, Size } from '#common';
import type { SpotlightShape } from './spotlight-remote-state.ts';

/** In CSS pixels. */
export const MIN_SPOTLIGHT_SIZE = 100;
/** How far the edge of a spot may be outside the screen. */
const OUTSIDE = 10;

/** The size of a spot as a circle and as a box. Both are stored, so that changing the shape keeps them. */
export type ApertureSize = {
  /** For circles. */
  radius: number;
  /** For all other shapes. */
  width: number;
  height: number;
};

export type Aperture = ApertureSize & { x: number; y: number };

export interface ApertureBounds {
  surface: Size;
  /** If true, the centre stays on the screen. Otherwise the whole spot may leave it. */
  keepInBounds: boolean;
}

/** Limits the size of a spot to what is allowed on a surface. */
export function boundSize({ radius, width, height }: ApertureSize, surface: Size): ApertureSize {
  const max = maxSpotlightSize(surface);
  return {
    radius: clampToRange(radius, MIN_SPOTLIGHT_SIZE / 2, max / 2),
    width: clampToRange(width, MIN_SPOTLIGHT_SIZE, max),
    height: clampToRange(height, MIN_SPOTLIGHT_SIZE, max),
  };
}

/** Limits the position of a spot to what is allowed on a surface. */
export function boundCenter(
  { x, y }: Point,
  size: ApertureSize,
  shape: SpotlightShape,
  { surface, keepInBounds }: ApertureBounds,
): Point {
  const half = halfSize(size, shape);
  const across = keepInBounds ? 0 : half.width + OUTSIDE;
  const down = keepInBounds ? 0 : half.height + OUTSIDE;
  return {
    x: clampToRange(x, -across, surface.width + across),
    y: clampToRange(y, -down, surface.height + down),
  };
}

/** Distance between a spot and the area that it avoids. */
const GAP = 24;

/** Returns a position beside an area that would hide the spot, on the nearer side if there is room. */
export function besideArea(aperture: Aperture, shape: SpotlightShape, area: Rect, surface: Size): Point {
  const { x, y } = aperture;
  const half = halfSize(aperture, shape);
  const [left, right] = [area.x - GAP - half.width, area.x + area.width + GAP + half.width];
  const [top, bottom] = [area.y - GAP - half.height, area.y + area.height + GAP + half.height];
  if (x <= left || x >= right || y <= top || y >= bottom) return { x, y };
  const places = [left - half.width >= 0 && left, right + half.width <= surface.width && right].filter(
    (place) => place !== false,
  );
  const [near = x < area.x + area.width / 2 ? half.width : surface.width - half.width] = places.sort(
    (one, other) => Math.abs(one - x) - Math.abs(other - x),
  );
  return { x: near, y };
}

export function halfSize({ radius, width, height }: ApertureSize, shape: SpotlightShape): Size {
  return shape === 'circle' ? { width: radius, height: radius } : { width: width / 2, height: height / 2 };
}

export function sizeOfDiameter(diameter: number): ApertureSize {
  return { radius: diameter / 2, width: diameter, height: diameter };
}

export function scaleSize({ radius, width, height }: ApertureSize, factor: number): ApertureSize {
  return { radius: radius * factor, width: width * factor, height: height * factor };
}

export function maxSpotlightSize({ width, height }: Size): number {
  return width > 0 && height > 0 ? Math.min(width, height) : Number.POSITIVE_INFINITY;
}

/** Limits a value. If the range is empty, because the surface is too small, the upper limit wins. */
export function clampToRange(value: number, low: number, high: number): number {
  return Math.max(Math.min(low, high), Math.min(value, high));
}
