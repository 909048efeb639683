import { clamp, type Point, type Size } from '#common';
import { clamp01, easeOutCubic, lerp } from '#widgets/overlay';
import {
  type Axis,
  isValidViewport,
  lengthAlong,
  type RevealDirection,
  revealDirections,
  uncoveringDirection,
} from './reveal-direction.ts';
import { coveredShare, isRevealerRemoteState, type RevealerRemoteState } from './revealer-remote-state.ts';

export type CoverArrow = 'up' | 'down' | 'left' | 'right';

export interface CoverAnimation {
  kind: 'keyboard' | 'reset';
  startExtent: number;
  targetExtent: number;
  startedAt: number;
}

export interface CoverMove {
  /** Whether the covered length has changed or will change. */
  moved: boolean;
  directionChanged: boolean;
}

export interface CoverMoveResult extends CoverMove {
  /** The covered length that the caller should move to, or null if there is nothing to do. */
  targetExtent: number | null;
}

/** Duration in milliseconds of keyboard steps and resets. */
const ANIMATION_DURATION = 250;
/**
 * Minimum covered length, and the distance from full cover within which a released edge closes. In CSS pixels of the
 * screen.
 */
const MINIMUM_COVER = 48;
const SNAP_DISTANCE = 4;
/** Tolerance for rounding errors, because the cover is stored as a fraction. */
const ROUNDING = 1e-6;

const still: CoverMove = { moved: false, directionChanged: false };
const nothing: CoverMoveResult = { ...still, targetExtent: null };

/**
 * The state of the cover: an opaque sheet that is anchored to one side of the viewport and can be pulled back. It is
 * stored as a fraction, so that it fits the screen and its miniature. Every method takes the viewport whose CSS pixels
 * its other arguments use.
 */
export class RevealerInteraction {
  /** Distance of a drag in CSS pixels before it selects an axis. */
  static readonly POINTER_THRESHOLD = 8;

  /**
   * The viewport in whose pixels the limits are defined. If undefined, the current one; if null, there are no limits.
   */
  constraintViewport: Size | null | undefined;
  /** While a part of the screen is uncovered, the edge can only move along this axis. */
  lockedAxis: Axis | null = null;
  gestureActive = false;
  /** Whether the drag was long enough to move the edge. */
  gestureReleased = false;
  gestureDeltaX = 0;
  gestureDeltaY = 0;
  /** The direction of the current gesture in direct mode. */
  directDirection: RevealDirection | null = null;
  animation: CoverAnimation | null = null;
  direction: RevealDirection = 'bottom-to-top';
  coverage = 1;

  constructor(options: { constraintViewport?: Size | null } = {}) {
    this.constraintViewport = options.constraintViewport;
  }

  get axis(): Axis {
    return revealDirections[this.direction].axis;
  }

  get isHorizontal(): boolean {
    return this.axis === 'horizontal';
  }

  get anchorAtStart(): boolean {
    return revealDirections[this.direction].anchorAtStart;
  }

  get isReset(): boolean {
    return this.coverage === 1;
  }

  get isResetAnimating(): boolean {
    return this.animation?.kind === 'reset';
  }

  get isAnimating(): boolean {
    return this.animation !== null;
  }

  get isPointerGestureActive(): boolean {
    return this.gestureActive;
  }

  get cursor(): string {
    if (!this.lockedAxis) return 'move';
    return this.lockedAxis === 'horizontal' ? 'ew-resize' : 'ns-resize';
  }

  /** Returns whether the direction has changed. */
  setDirection(direction: RevealDirection): boolean {
    if (direction === this.direction) return false;
    this.direction = direction;
    if (!this.isReset) this.lockedAxis = this.axis;
    return true;
  }

  setCoverage(fraction: number): void {
    if (!Number.isFinite(fraction)) return;
    this.coverage = clamp01(fraction);
    if (!this.isReset) this.lockedAxis = this.axis;
    else if (!this.gestureActive) this.lockedAxis = null;
  }

  axisSize(viewport: Size): number {
    return lengthAlong(this.axis, viewport);
  }

  /** Length of the covered part. */
  extent(viewport: Size): number {
    return this.coverage * this.axisSize(viewport);
  }

  /** Position of the free edge from the left or top. */
  edgePosition(viewport: Size): number {
    return this.#mirrored(this.extent(viewport), viewport);
  }

  setConstraintViewport(viewport?: Size | null): void {
    this.constraintViewport = viewport && isValidViewport(viewport) ? viewport : null;
  }

  /** Converts a distance in pixels of the screen to this viewport. */
  constraintDistance(distance: number, viewport: Size): number {
    if (this.constraintViewport === null) return 0;
    const size = this.axisSize(viewport);
    const measured = this.axisSize(this.constraintViewport ?? viewport);
    return measured > 0 ? Math.min(size, (distance / measured) * size) : 0;
  }

  /** Limits the covered length to valid values. */
  boundExtent(extent: number, viewport: Size): number {
    const size = this.axisSize(viewport);
    const minDistance = this.constraintDistance(MINIMUM_COVER, viewport);
    return size <= minDistance ? size : clamp(extent, minDistance, size);
  }

  setExtent(extent: number, viewport: Size): void {
    const size = this.axisSize(viewport);
    if (size > 0) this.setCoverage(this.boundExtent(extent, viewport) / size);
  }

  setEdgePosition(position: number, viewport: Size): void {
    this.setExtent(this.#mirrored(position, viewport), viewport);
  }

  moveEdgeBy(delta: number, viewport: Size): void {
    this.setExtent(this.extent(viewport) + this.#growth(delta), viewport);
  }

  /**
   * Computes the result of a turn of the mouse wheel. `from` is the starting length, which may be the target of a
   * running movement.
   */
  moveByWheel(dx: number, dy: number, viewport: Size, from = this.extent(viewport)): CoverMoveResult {
    const offset = dy !== 0 ? dy : dx;
    if (this.isResetAnimating || ![dx, dy, from].every(Number.isFinite) || offset === 0) return nothing;
    let start = from;
    let directionChanged = false;
    if (!this.lockedAxis) {
      this.lockedAxis = 'vertical';
      directionChanged = this.setDirection(uncoveringDirection('vertical', -offset));
      start = this.extent(viewport);
    }
    const targetExtent = this.boundExtent(start + this.#growth(-offset), viewport);
    return { moved: targetExtent !== start, directionChanged, targetExtent };
  }

  /** Starts to move the free edge in the direction of the arrow. Repeated steps add up. */
  moveByArrow(arrow: CoverArrow, step: number, viewport: Size, now: number, immediate: boolean): CoverMove {
    if (this.isResetAnimating || !Number.isFinite(step) || step <= 0) return still;
    const axis = arrow === 'left' || arrow === 'right' ? 'horizontal' : 'vertical';
    const movement = arrow === 'right' || arrow === 'down' ? step : -step;
    let directionChanged = false;
    if (!this.lockedAxis) {
      this.lockedAxis = axis;
      directionChanged = this.setDirection(uncoveringDirection(axis, movement));
    }
    if (axis !== this.lockedAxis) return still;
    const extent = this.extent(viewport);
    const start = this.animation?.kind === 'keyboard' ? this.animation.targetExtent : extent;
    const target = this.boundExtent(start + this.#growth(movement), viewport);
    this.startAnimation('keyboard', target, viewport, now, immediate);
    return { moved: target !== extent, directionChanged };
  }

  /** Moves the cover back over the whole screen. Returns false if there is nothing to do. */
  requestReset(viewport: Size, now: number, immediate: boolean): boolean {
    const size = this.axisSize(viewport);
    if (this.isResetAnimating || size <= 0) return false;
    if (this.isReset) {
      this.setCoverage(1);
      this.cancelAnimation();
      return false;
    }
    this.startAnimation('reset', size, viewport, now, immediate);
    return true;
  }

  /** Returns whether the covered length has changed. */
  advanceAnimation(now: number, viewport: Size, immediate: boolean): boolean {
    const { animation } = this;
    if (!animation) return false;
    const before = this.coverage;
    const progress = immediate ? 1 : clamp01((now - animation.startedAt) / ANIMATION_DURATION);
    this.setExtent(lerp(animation.startExtent, animation.targetExtent, easeOutCubic(progress)), viewport);
    if (progress === 1) this.cancelAnimation();
    return this.coverage !== before;
  }

  /** Stops the animation. The cover stays where it is. */
  cancelAnimation(): void {
    this.animation = null;
  }

  startAnimation(kind: CoverAnimation['kind'], target: number, viewport: Size, now: number, immediate: boolean): void {
    this.animation = immediate
      ? null
      : { kind, startExtent: this.extent(viewport), targetExtent: target, startedAt: now };
    if (immediate) this.setExtent(target, viewport);
  }

  beginPointerGesture(): void {
    this.#clearGesture();
    this.gestureActive = true;
  }

  /**
   * Starts a gesture in direct mode, in which the free edge goes to the pointer: immediately, or after the first
   * movement has determined the direction.
   */
  beginDirectPointerGesture(position: Point, viewport: Size): CoverMoveResult & { accepted: boolean } {
    if (this.isResetAnimating || !this.isValidPointerPosition(position, viewport)) {
      return { accepted: false, ...nothing };
    }
    this.beginPointerGesture();
    if (!this.lockedAxis) return { accepted: true, ...nothing };
    this.gestureReleased = true;
    return { accepted: true, ...this.acquireDirectPosition(this.direction, position, viewport) };
  }

  /**
   * Moves the free edge to the pointer. With `keepTarget` the caller is already moving there smoothly and only gets a
   * new target.
   */
  movePointerTo(position: Point, dx: number, dy: number, viewport: Size, keepTarget = false): CoverMoveResult {
    const known = [position.x, position.y, dx, dy].every(Number.isFinite);
    if (this.isResetAnimating || !this.gestureActive || !known) return nothing;
    if (!this.gestureReleased) {
      if (!this.#travel(dx, dy)) return nothing;
      this.gestureReleased = true;
      return this.acquireDirectPosition(this.#travelledDirection(), position, viewport);
    }
    if (!this.directDirection) return nothing;
    if (keepTarget) return this.acquireDirectPosition(this.directDirection, position, viewport);
    return { ...this.applyDirectPosition(this.directDirection, position, viewport), targetExtent: null };
  }

  /** Moves the free edge by the same distance as the pointer. */
  movePointerBy(dx: number, dy: number, viewport: Size): CoverMove {
    if (this.isResetAnimating || !Number.isFinite(dx) || !Number.isFinite(dy)) return still;
    if (this.gestureReleased) {
      const movement = this.lockedAxis === 'horizontal' ? dx : dy;
      if (movement === 0) return still;
      this.moveEdgeBy(movement, viewport);
      return { moved: true, directionChanged: false };
    }
    if (!this.#travel(dx, dy) && !this.lockedAxis) return still;
    this.gestureReleased = true;
    let directionChanged = false;
    if (!this.lockedAxis) {
      const direction = this.#travelledDirection();
      this.lockedAxis = revealDirections[direction].axis;
      directionChanged = this.setDirection(direction);
    }
    this.moveEdgeBy(this.lockedAxis === 'horizontal' ? this.gestureDeltaX : this.gestureDeltaY, viewport);
    return { moved: true, directionChanged };
  }

  /** Ends a gesture. Returns whether the cover has closed because almost nothing was uncovered. */
  endPointerGesture(viewport: Size, allowSnap = true, keepLock = false): boolean {
    const gap = this.axisSize(viewport) - this.extent(viewport);
    const snapped = allowSnap && gap > 0 && gap <= this.constraintDistance(SNAP_DISTANCE, viewport) + ROUNDING;
    if (snapped) this.setCoverage(1);
    this.#clearGesture();
    if (this.isReset && (!keepLock || snapped)) this.lockedAxis = null;
    return snapped;
  }

  /** Resets the distance of the current gesture, because the viewport has changed. */
  cancelPointerCoordinates(): void {
    this.gestureReleased = false;
    this.gestureDeltaX = 0;
    this.gestureDeltaY = 0;
  }

  directCursorAt(position: Point, viewport: Size): string {
    return this.isValidPointerPosition(position, viewport) ? this.cursor : 'default';
  }

  /** Sets the direction, and returns the covered length at which the free edge is at the pointer. */
  acquireDirectPosition(direction: RevealDirection, position: Point, viewport: Size): CoverMoveResult {
    const directionChanged = this.#drive(direction);
    const targetExtent = this.boundExtent(this.#mirrored(this.#along(position), viewport), viewport);
    return { moved: targetExtent !== this.extent(viewport), directionChanged, targetExtent };
  }

  /** Moves the free edge to the pointer immediately. */
  applyDirectPosition(direction: RevealDirection, position: Point, viewport: Size): CoverMove {
    const before = this.coverage;
    const directionChanged = this.#drive(direction);
    this.setEdgePosition(this.#along(position), viewport);
    return { moved: this.coverage !== before, directionChanged };
  }

  axisForDirection(direction: RevealDirection): Axis {
    return revealDirections[direction].axis;
  }

  isValidPointerPosition({ x, y }: Point, viewport: Size): boolean {
    return isValidViewport(viewport) && x >= 0 && x <= viewport.width && y >= 0 && y <= viewport.height;
  }

  /** Applies the direction of a received state and returns its covered share. Returns null if the state is invalid. */
  resolveRemoteState(state: RevealerRemoteState): { directionChanged: boolean; coverage: number } | null {
    if (!isRevealerRemoteState(state)) return null;
    return { directionChanged: this.setDirection(state.direction), coverage: coveredShare(state) };
  }

  buildRemoteState(viewport: Size): RevealerRemoteState | null {
    if (!isValidViewport(viewport)) return null;
    const { width: canvasWidth, height: canvasHeight } = viewport;
    return { direction: this.direction, extent: this.extent(viewport), canvasWidth, canvasHeight };
  }

  #clearGesture(): void {
    this.cancelPointerCoordinates();
    this.gestureActive = false;
    this.directDirection = null;
  }

  /** Adds a movement to the current gesture. Returns whether it is long enough to determine an axis. */
  #travel(dx: number, dy: number): boolean {
    this.gestureDeltaX += dx;
    this.gestureDeltaY += dy;
    const { POINTER_THRESHOLD } = RevealerInteraction;
    return Math.max(Math.abs(this.gestureDeltaX), Math.abs(this.gestureDeltaY)) >= POINTER_THRESHOLD;
  }

  #travelledDirection(): RevealDirection {
    const { gestureDeltaX: dx, gestureDeltaY: dy } = this;
    return Math.abs(dx) >= Math.abs(dy) ? uncoveringDirection('horizontal', dx) : uncoveringDirection('vertical', dy);
  }

  #drive(direction: RevealDirection): boolean {
    const changed = this.setDirection(direction);
    this.lockedAxis = this.axis;
    this.directDirection = direction;
    return changed;
  }

  #along({ x, y }: Point): number {
    return this.isHorizontal ? x : y;
  }

  /** Converts the covered length to the position of the free edge, and back. */
  #mirrored(length: number, viewport: Size): number {
    return this.anchorAtStart ? length : this.axisSize(viewport) - length;
  }

  /** How much a movement to the right or down changes the covered length. */
  #growth(movement: number): number {
    return this.anchorAtStart ? movement : -movement;
  }
}
