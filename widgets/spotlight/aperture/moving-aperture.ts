import type { Point, Size } from '#common';
import { Glide, prefersReducedMotion, Tween } from '#widgets/overlay';
import {
  type Aperture,
  type ApertureSize,
  boundCenter,
  boundSize,
  halfSize,
  scaleSize,
  sizeOfDiameter,
} from './aperture.ts';
import { traceSpotlightPath } from './aperture-path.ts';
import type { SpotlightRemoteState, SpotlightShape } from './spotlight-remote-state.ts';

/** In milliseconds. */
export const KEYBOARD_MOVE_DURATION = 200;
export const RESIZE_ANIMATION_DURATION = 200;

/** The position and size of the spot, and their animations. */
export class MovingAperture {
  /** Called after every change. `report` is false if the change came from another surface. */
  readonly #changed: (change: { report: boolean }) => void;
  readonly #glide = new Glide<Aperture>((aperture, isOwnInput) => this.place(aperture, { report: isOwnInput }));
  readonly #keyboardMove = new Tween<{ x: number; y: number }>({
    duration: KEYBOARD_MOVE_DURATION,
    isImmediate: prefersReducedMotion,
    write: (center) => this.place(center),
  });
  readonly #resize = new Tween<ApertureSize>({
    duration: RESIZE_ANIMATION_DURATION,
    write: (size) => this.place(size),
  });
  #surface: Size = { width: 0, height: 0 };
  #current: Aperture = { x: 0, y: 0, ...sizeOfDiameter(200) };
  #keepInBounds = false;
  shape: SpotlightShape = 'circle';

  constructor(changed: (change: { report: boolean }) => void) {
    this.#changed = changed;
  }

  get current(): Aperture {
    return this.#current;
  }

  get surface(): Size {
    return this.#surface;
  }

  /** Whether the size of the surface is known. Before that, the spot has no position. */
  get isMeasured(): boolean {
    return this.#surface.width > 0 && this.#surface.height > 0;
  }

  /** Sets the size of the surface. The spot begins in the centre. Later it is moved if it would be outside. */
  setSurface(surface: Size): void {
    this.stop();
    const center = this.isMeasured ? this.#current : { x: surface.width / 2, y: surface.height / 2 };
    this.#surface = surface;
    this.#current = this.#bounded({ ...this.#current, x: center.x, y: center.y });
  }

  /** Whether the centre must stay on the screen. Otherwise the spot may leave it. */
  setKeepInBounds(keep: boolean): void {
    if (keep === this.#keepInBounds) return;
    this.#keepInBounds = keep;
    this.place({});
  }

  /** Changes the shape but not the size. */
  setShape(shape: SpotlightShape): void {
    if (shape === this.shape) return;
    this.#resize.cancel();
    const diameter = this.shape === 'circle' ? 2 * this.#current.radius : this.#current.width;
    this.shape = shape;
    this.place(sizeOfDiameter(diameter));
  }

  setDiameter(diameter: number): void {
    if (!Number.isFinite(diameter)) return;
    const size = boundSize(sizeOfDiameter(diameter), this.#surface);
    const { radius, width, height } = this.#current;
    if (size.radius === radius && size.width === width && size.height === height) return;
    this.stop();
    this.place(size);
  }

  /** Changes some values of the spot, within their limits. */
  place(change: Partial<Aperture>, { report = true } = {}): void {
    this.#current = this.#bounded({ ...this.#current, ...change });
    this.#changed({ report });
  }

  /** Moves the spot immediately, and scales it by a factor. */
  put(center: Point, scale = 1): void {
    this.stop();
    const size = Number.isFinite(scale) && scale > 0 ? scaleSize(this.#current, scale) : {};
    this.place({ x: center.x, y: center.y, ...size });
  }

  /** Moves the spot smoothly to the pointer. */
  glideTo(center: Point): void {
    this.#keyboardMove.cancel();
    this.#resize.cancel();
    const target = this.#bounded({ ...this.#current, x: center.x, y: center.y });
    this.#glide.to(target, { from: this.#current, isOwnInput: true });
  }

  stopOwnGlide(): void {
    if (this.#glide.isOwnInput) this.#glide.cancel();
  }

  stopKeyboardMove(): void {
    this.#keyboardMove.cancel();
  }

  /** Moves the spot by an arrow key. Repeated steps add up. */
  moveBy(dx: number, dy: number, { animate }: { animate: boolean }): void {
    this.#glide.cancel();
    const { x, y } = this.#keyboardMove.target ?? this.#current;
    const target = this.#bounded({ ...this.#current, x: x + dx, y: y + dy });
    const center = { x: target.x, y: target.y };
    if (animate) this.#keyboardMove.run({ x: this.#current.x, y: this.#current.y }, center);
    else this.place(center);
  }

  /** Resizes the spot by keyboard, in pixels of its radius. Repeated steps add up. */
  resizeBy(change: number): void {
    this.#glide.cancel();
    this.#keyboardMove.cancel();
    const { radius, width, height } = this.#resize.target ?? this.#current;
    const target = { radius: radius + change, width: width + 2 * change, height: height + 2 * change };
    this.#resize.run(this.#current, boundSize(target, this.#surface));
  }

  stop(): void {
    for (const motion of [this.#glide, this.#keyboardMove, this.#resize]) motion.cancel();
  }

  contains({ x, y }: Point, context: CanvasRenderingContext2D | null): boolean {
    const { x: centerX, y: centerY, radius } = this.#current;
    if (this.shape === 'circle') return Math.hypot(x - centerX, y - centerY) <= radius;
    if (this.shape !== 'square' && context) {
      const outline = new Path2D();
      traceSpotlightPath(outline, this.#current, { shape: this.shape, size: this.#current, scale: 1 });
      return context.isPointInPath(outline, x, y);
    }
    const half = halfSize(this.#current, this.shape);
    return Math.abs(x - centerX) <= half.width && Math.abs(y - centerY) <= half.height;
  }

  /** Shows the state of another surface, scaled to this one. Returns whether the shape has changed. */
  follow(state: SpotlightRemoteState, { immediate }: { immediate: boolean }): boolean {
    this.#keyboardMove.cancel();
    this.#resize.cancel();
    const shapeChanged = state.shape !== this.shape;
    this.shape = state.shape;
    const target = this.#bounded(scaleToSurface(state, this.#surface));
    if (immediate) this.#current = target;
    else this.#glide.to(target, { from: this.#current, isOwnInput: false });
    return shapeChanged;
  }

  toRemoteState(): SpotlightRemoteState | null {
    if (!this.isMeasured) return null;
    const { width: canvasWidth, height: canvasHeight } = this.#surface;
    return { shape: this.shape, ...this.#current, canvasWidth, canvasHeight };
  }

  destroy(): void {
    for (const motion of [this.#glide, this.#keyboardMove, this.#resize]) motion.destroy();
  }

  #bounded(aperture: Aperture): Aperture {
    const size = boundSize(aperture, this.#surface);
    if (!this.isMeasured) return { ...aperture, ...size };
    const bounds = { surface: this.#surface, keepInBounds: this.#keepInBounds };
    return { ...boundCenter(aperture, size, this.shape, bounds), ...size };
  }
}

/** Converts the spot of another surface to pixels of this one. Circles stay round. */
export function scaleToSurface(state: SpotlightRemoteState, { width, height }: Size): Aperture {
  const across = width / state.canvasWidth;
  const down = height / state.canvasHeight;
  const both = Math.min(width, height) / Math.min(state.canvasWidth, state.canvasHeight);
  return {
    x: state.x * across,
    y: state.y * down,
    radius: state.radius * both,
    width: state.width * across,
    height: state.height * down,
  };
}
