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
  /** The extent changed, or will. */
  moved: boolean;
  directionChanged: boolean;
}

export interface CoverMoveResult extends CoverMove {
  /** Where the caller brings the free edge; null when there is nothing to bring. */
  targetExtent: number | null;
}

/** Milliseconds, for steps of the keyboard and for the way back to full cover. */
const ANIMATION_DURATION = 250;
/** What always stays covered, and how near to full cover a released edge closes; CSS pixels of the screen. */
const MINIMUM_COVER = 48;
const SNAP_DISTANCE = 4;
/** A cover is kept as a fraction: the same pixels come back with a little noise. */
const ROUNDING = 1e-6;

const still: CoverMove = { moved: false, directionChanged: false };
const nothing: CoverMoveResult = { ...still, targetExtent: null };

/**
 * The cover as a model: an opaque sheet that is anchored to one side of a viewport and whose free edge is pulled back.
 * It is kept as a fraction, so one cover fits the whole screen and a miniature of it; every operation takes the viewport
 * in whose CSS pixels it speaks.
 */
export class RevealerInteraction {
  /** A drag travels this far (CSS pixels) before it picks its axis. */
  static readonly POINTER_THRESHOLD = 8;

  /** In whose pixels the limits are measured: undefined, the viewport at hand; null, there are no limits. */
  constraintViewport: Size | null | undefined;
  /** While something is uncovered, the edge moves along one axis only. */
  lockedAxis: Axis | null = null;
  gestureActive = false;
  /** Whether the gesture has travelled far enough to move the edge. */
  gestureReleased = false;
  gestureDeltaX = 0;
  gestureDeltaY = 0;
  /** What a gesture drives that puts the edge under the pointer. */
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

  /** Answers whether the direction changed. */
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

  /** The covered length. */
  extent(viewport: Size): number {
    return this.coverage * this.axisSize(viewport);
  }

  /** Where the free edge is, from the left or the top. */
  edgePosition(viewport: Size): number {
    return this.#mirrored(this.extent(viewport), viewport);
  }

  setConstraintViewport(viewport?: Size | null): void {
    this.constraintViewport = viewport && isValidViewport(viewport) ? viewport : null;
  }

  /** A distance on the screen, in this viewport. */
  constraintDistance(distance: number, viewport: Size): number {
    if (this.constraintViewport === null) return 0;
    const size = this.axisSize(viewport);
    const measured = this.axisSize(this.constraintViewport ?? viewport);
    return measured > 0 ? Math.min(size, (distance / measured) * size) : 0;
  }

  /** The nearest extent that a cover may have. */
  boundExtent(extent: number, viewport: Size): number {
    const size = this.axisSize(viewport);
    const least = this.constraintDistance(MINIMUM_COVER, viewport);
    return size <= least ? size : clamp(extent, least, size);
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

  /** Works out where a turn of the wheel leads `from` an extent, or from that of a motion that is still under way. */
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

  /** Starts a step in which the free edge goes the way the arrow points. Steps add up. */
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

  /** Brings the cover back over everything. Answers false when there is nothing to do. */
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

  /** Answers whether the extent changed. */
  advanceAnimation(now: number, viewport: Size, immediate: boolean): boolean {
    const { animation } = this;
    if (!animation) return false;
    const before = this.coverage;
    const progress = immediate ? 1 : clamp01((now - animation.startedAt) / ANIMATION_DURATION);
    this.setExtent(lerp(animation.startExtent, animation.targetExtent, easeOutCubic(progress)), viewport);
    if (progress === 1) this.cancelAnimation();
    return this.coverage !== before;
  }

  /** The cover stays where it is. */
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

  /** A press that puts the free edge where the pointer is: at once, or when the first movement has picked a direction. */
  beginDirectPointerGesture(position: Point, viewport: Size): CoverMoveResult & { accepted: boolean } {
    if (this.isResetAnimating || !this.isValidPointerPosition(position, viewport)) {
      return { accepted: false, ...nothing };
    }
    this.beginPointerGesture();
    if (!this.lockedAxis) return { accepted: true, ...nothing };
    this.gestureReleased = true;
    return { accepted: true, ...this.acquireDirectPosition(this.direction, position, viewport) };
  }

  /** The free edge follows the pointer; with `keepTarget` the caller is still gliding there and gets a new target. */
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

  /** The free edge moves as the pointer does, wherever on the screen that is. */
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

  /** Ends a gesture; answers whether the cover closed because almost nothing was uncovered. */
  endPointerGesture(viewport: Size, allowSnap = true, keepLock = false): boolean {
    const gap = this.axisSize(viewport) - this.extent(viewport);
    const snapped = allowSnap && gap > 0 && gap <= this.constraintDistance(SNAP_DISTANCE, viewport) + ROUNDING;
    if (snapped) this.setCoverage(1);
    this.#clearGesture();
    if (this.isReset && (!keepLock || snapped)) this.lockedAxis = null;
    return snapped;
  }

  /** What the pointer has travelled so far doesn't count any more: the viewport has changed under it. */
  cancelPointerCoordinates(): void {
    this.gestureReleased = false;
    this.gestureDeltaX = 0;
    this.gestureDeltaY = 0;
  }

  directCursorAt(position: Point, viewport: Size): string {
    return this.isValidPointerPosition(position, viewport) ? this.cursor : 'default';
  }

  /** Works out where the free edge belongs for a pointer, and takes the direction. */
  acquireDirectPosition(direction: RevealDirection, position: Point, viewport: Size): CoverMoveResult {
    const directionChanged = this.#drive(direction);
    const targetExtent = this.boundExtent(this.#mirrored(this.#along(position), viewport), viewport);
    return { moved: targetExtent !== this.extent(viewport), directionChanged, targetExtent };
  }

  /** Puts the free edge under a pointer at once. */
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

  /** Takes the direction of a received state and answers what it covers; null when the state can't be shown. */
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

  /** Adds to the gesture's way; answers whether it is long enough to tell an axis. */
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

  /** From the length that is covered to the place of the free edge, and back. */
  #mirrored(length: number, viewport: Size): number {
    return this.anchorAtStart ? length : this.axisSize(viewport) - length;
  }

  /** What a movement to the right or down adds to the covered length. */
  #growth(movement: number): number {
    return this.anchorAtStart ? movement : -movement;
  }
}
