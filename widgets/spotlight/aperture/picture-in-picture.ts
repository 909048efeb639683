import { containsPoint, type Point, type Rect, type Size } from '#common';
import { clamp01, lerp } from '#widgets/overlay';
import type { Aperture } from './aperture.ts';
import { traceSpotlightPath } from './aperture-path.ts';
import type { SpotlightShape } from './spotlight-remote-state.ts';

export type PipPlacement = 'bottom-left' | 'bottom-right';

/** Scale of the miniature relative to the screen, and its distance from the edges in CSS pixels. */
export const pipScale = 0.2;
const MARGIN = 24;

/** In CSS pixels and milliseconds. */
export const PIP_CORNER_RADIUS = 8;
export const PIP_HIDE_DELAY = 1500;
export const PIP_FADE_DURATION = 200;

export function spotlightPipRect({ width, height }: Size, placement: PipPlacement): Rect {
  const size = { width: width * pipScale, height: height * pipScale };
  return {
    ...size,
    x: placement === 'bottom-left' ? MARGIN : width - size.width - MARGIN,
    y: height - size.height - MARGIN,
  };
}

/** Converts a point in the miniature to the screen. */
export function pipPointToCanvas(point: Point, rect: Rect): Point {
  return { x: (point.x - rect.x) / pipScale, y: (point.y - rect.y) / pipScale };
}

export function pipPlacementForX(x: number, width: number): PipPlacement {
  return x < width / 2 ? 'bottom-left' : 'bottom-right';
}

/**
 * A miniature of the whole screen in one of its corners. It is shown while the teacher moves the spot, and she can also
 * move the spot in it, such as when she can't reach the spot itself.
 */
export class PictureInPicture {
  readonly #redraw: () => void;
  placement: PipPlacement = 'bottom-right';
  /** Whether the current gesture began in the miniature. */
  holdsGesture = false;
  #opacity = 0;
  #fade: { from: number; to: number; startedAt: number } | undefined;
  #hiding: ReturnType<typeof setTimeout> | undefined;

  constructor(redraw: () => void) {
    this.#redraw = redraw;
  }

  show(): void {
    clearTimeout(this.#hiding);
    this.#fadeTo(1);
  }

  scheduleHide(): void {
    this.holdsGesture = false;
    clearTimeout(this.#hiding);
    this.#hiding = setTimeout(() => this.#fadeTo(0), PIP_HIDE_DELAY);
  }

  contains(point: Point, surface: Size): boolean {
    return containsPoint(spotlightPipRect(surface, this.placement), point);
  }

  toCanvas(point: Point, surface: Size): Point {
    return pipPointToCanvas(point, spotlightPipRect(surface, this.placement));
  }

  draw(
    context: CanvasRenderingContext2D,
    surface: Size,
    dpr: number,
    spot: { aperture: Aperture; shape: SpotlightShape },
  ): void {
    this.#stepFade();
    if (this.#opacity <= 0) return;
    const { aperture, shape } = spot;
    const rect = spotlightPipRect(surface, this.placement);
    context.save();
    context.beginPath();
    context.roundRect(
      ...([rect.x, rect.y, rect.width, rect.height].map((length) => length * dpr) as [number, number, number, number]),
      PIP_CORNER_RADIUS * dpr,
    );
    context.fillStyle = '#888888';
    context.globalAlpha = 0.2 * this.#opacity;
    context.fill();
    context.clip();
    context.beginPath();
    const center = { x: (rect.x + aperture.x * pipScale) * dpr, y: (rect.y + aperture.y * pipScale) * dpr };
    traceSpotlightPath(context, center, { shape, size: aperture, scale: dpr * pipScale });
    context.fillStyle = '#aaaaaa';
    context.globalAlpha = 0.4 * this.#opacity;
    context.fill();
    context.restore();
  }

  destroy(): void {
    clearTimeout(this.#hiding);
  }

  #fadeTo(opacity: number): void {
    this.#fade = { from: this.#opacity, to: opacity, startedAt: performance.now() };
    this.#redraw();
  }

  #stepFade(): void {
    if (!this.#fade) return;
    const { from, to, startedAt } = this.#fade;
    const progress = clamp01((performance.now() - startedAt) / PIP_FADE_DURATION);
    this.#opacity = lerp(from, to, progress);
    if (progress === 1) this.#fade = undefined;
    else this.#redraw();
  }
}
