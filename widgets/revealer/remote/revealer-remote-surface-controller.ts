/*
 * Lets a user drag or key a small picture of the cover, and mirrors states that arrive from the
 * other screen. Pointer, keyboard and remote input all change one shared RevealerInteraction,
 * which holds direction and coverage; show then redraws, and its report flag separates local
 * changes from received ones. Keyboard changes may run as an animation over several frames, so
 * other input stops that animation before it writes its own values.
 */
import type { Rect } from '#common';
import {
  DragGestureRecognizer,
  GestureEventPhase,
  type KeyboardGestureEvent,
  KeyboardGestureRecognizer,
  type PointerGestureEvent,
} from '#gestures';
import { FrameTask, prefersReducedMotion, RemoteSurfaceController, type RemoteSurfaceElements } from '#widgets/overlay';
import type { RevealDirection } from '../cover/reveal-direction.ts';
import { arrowHotkeys, leavingHotkeys } from '../cover/revealer-gestures.ts';
import { RevealerInteraction } from '../cover/revealer-interaction.ts';
import { type RevealerRemoteState, remoteStateKey } from '../cover/revealer-remote-state.ts';

const EDGE_WIDTH = 2;

/** A miniature of the cover on another screen. It follows the same rules as the cover. */
export class RevealerRemoteSurfaceController extends RemoteSurfaceController<RevealerRemoteState> {
  static readonly EDGE_ALPHA = 0.7;

  /** Without limits until a state reports the size of the other screen. */
  readonly interaction = new RevealerInteraction({ constraintViewport: null });
  readonly #animation = new FrameTask((now) => this.#animate(now));
  #arrowStep = 100;
  #tellDirection: ((direction: RevealDirection) => void) | undefined;

  constructor(elements: RemoteSurfaceElements) {
    super(elements, remoteStateKey);
    // Both drag recognizers share this handler, so mouse and touch differ only in when a drag
    // starts and how many pointers it accepts.
    const handler = (event: PointerGestureEvent) => this.#drag(event);
    this.addRecognizers(
      new DragGestureRecognizer({
        gestureName: 'revealer-surface-mouse-drag',
        supportedInputTypes: ['mouse'],
        minDistancePending: 2,
        handler,
      }),
      new DragGestureRecognizer({
        gestureName: 'revealer-surface-touch-drag',
        supportedInputTypes: ['touch', 'pen'],
        minDistancePending: 5,
        maxSimultaneousGestures: 1,
        maxPointersWhileActive: 1,
        handler,
      }),
      new KeyboardGestureRecognizer({
        hotkeys: [...leavingHotkeys, ...arrowHotkeys.keys()],
        handler: (event) => this.#key(event),
      }),
    );
    // Must come after super(), because the interaction field does not exist until the base
    // constructor returns.
    this.#updateCursor();
  }

  /**
   * The listener is not called here, since the new direction comes from the caller. Setting the
   * same direction again still ends a running animation.
   */
  setDirection(direction: RevealDirection): void {
    this.#stopAnimation();
    if (this.interaction.setDirection(direction)) this.show({ report: true });
  }

  setArrowStepSize(pixels: number): void {
    this.#arrowStep = pixels;
  }

  onDirectionChange(listener?: (direction: RevealDirection) => void): void {
    this.#tellDirection = listener;
  }

  /**
   * Order matters. An absent state or one of our own is ignored before anything is touched, and
   * one that can't be resolved leaves a running animation alone. The sender's viewport is set
   * before the coverage, so that the refit applies the limits of that screen. The final show does
   * not report, otherwise two surfaces could send the same state back and forth.
   */
  setRemoteState(state: RevealerRemoteState | null | undefined): void {
    if (!state || this.emitter.isOwn(state)) return;
    this.emitter.drop();
    const resolved = this.interaction.resolveRemoteState(state);
    if (!resolved) return;
    this.#stopAnimation();
    this.interaction.setConstraintViewport({ width: state.canvasWidth, height: state.canvasHeight });
    if (resolved.directionChanged) this.#tellDirection?.(state.direction);
    this.interaction.setCoverage(resolved.coverage);
    this.#refit();
    this.show({ report: false });
  }

  buildRemoteState(): RevealerRemoteState | null {
    return this.interaction.buildRemoteState(this.rectGeometry);
  }

  override destroy(): void {
    super.destroy();
    this.#animation.destroy();
    this.#tellDirection = undefined;
  }

  /**
   * A drag or animation measured in the old rectangle has no meaning in the new one, so both are
   * ended before the limits are applied again. The base class runs last and therefore sees the
   * refitted values.
   */
  protected override rectChanged(): void {
    this.interaction.cancelPointerCoordinates();
    this.#stopAnimation();
    this.#refit();
    super.rectChanged();
  }

  protected override show(change: { report: boolean }): void {
    this.#updateCursor();
    super.show(change);
  }

  protected drawIndicator(context: CanvasRenderingContext2D, { x, y, width, height }: Rect): void {
    const { coverage, isHorizontal, anchorAtStart } = this.interaction;
    const length = isHorizontal ? width : height;
    // With a coverage of 0.25 and a length of 200, 50 is covered. Anchored at the start, the fill
    // runs from 0 to 50 with its edge at 50; otherwise it runs from 150 to 200 with its edge at
    // 150.
    const covered = coverage * length;
    const start = anchorAtStart ? 0 : length - covered;
    const edge = anchorAtStart ? covered : start;
    const fillAlong = (from: number, size: number) =>
      isHorizontal ? context.fillRect(x + from, y, size, height) : context.fillRect(x, y + from, width, size);
    context.fillStyle = RemoteSurfaceController.INDICATOR_COLOR;
    context.globalAlpha = RemoteSurfaceController.INDICATOR_ALPHA;
    fillAlong(start, covered);
    context.globalAlpha = RevealerRemoteSurfaceController.EDGE_ALPHA;
    // The strip is centred on the edge, so half of it lies outside the covered part. With a dpr of
    // 2 and an edge at 50, it is 4 wide and runs from 48 to 52.
    fillAlong(edge - (EDGE_WIDTH * this.dpr) / 2, EDGE_WIDTH * this.dpr);
  }

  #drag(event: PointerGestureEvent): void {
    const { interaction } = this;
    const rect = this.rectGeometry;
    // Handled before the guards below, so a gesture is ended even during a reset or when the
    // rectangle has no width.
    if (event.final) {
      const snapped = interaction.endPointerGesture(rect, event.phase === GestureEventPhase.complete);
      if (snapped) this.show({ report: true });
      // Needed although show also does this, because show runs only if the cover snapped.
      this.#updateCursor();
      return;
    }
    if (interaction.isResetAnimating || rect.width === 0) return;
    this.#stopAnimation();
    // Begins with the first event that passes the guards, not with the start phase. A drag that
    // starts during a reset therefore takes hold once the reset is over.
    if (!interaction.isPointerGestureActive) interaction.beginPointerGesture();
    const { x, y } = event.deltaTranslation;
    const { moved, directionChanged } = interaction.movePointerBy(x, y, rect);
    if (directionChanged) this.#tellDirection?.(interaction.direction);
    if (moved) this.show({ report: true });
  }

  #key({ phase, hotkey }: KeyboardGestureEvent): void {
    const { interaction } = this;
    const rect = this.rectGeometry;
    const isFirst = phase === GestureEventPhase.start;
    // Arrows act on the first press and on repeats while held; other phases do nothing.
    if (rect.width === 0 || !(isFirst || phase === GestureEventPhase.update)) return;
    const now = performance.now();
    if (leavingHotkeys.includes(hotkey)) {
      // Only the first press counts, so holding the key does not request the reset again.
      if (isFirst && interaction.requestReset(rect, now, prefersReducedMotion())) this.#afterKeyboardAction();
      return;
    }
    const arrow = arrowHotkeys.get(hotkey);
    if (!arrow) return;
    const move = interaction.moveByArrow(arrow, this.#arrowStep, rect, now, prefersReducedMotion());
    if (move.directionChanged) this.#tellDirection?.(interaction.direction);
    if (move.moved) this.#afterKeyboardAction();
  }

  /**
   * An animated change is shown and reported frame by frame from #animate; an immediate one has no
   * frames, so it is shown here.
   */
  #afterKeyboardAction(): void {
    if (this.interaction.isAnimating) this.#animation.request();
    else this.show({ report: true });
  }

  #animate(now: number): void {
    if (this.interaction.advanceAnimation(now, this.rectGeometry, prefersReducedMotion())) this.show({ report: true });
    // Asks for one frame at a time, so the loop ends by itself when the interaction has finished.
    if (this.interaction.isAnimating) this.#animation.request();
  }

  /**
   * Both halves are needed: the interaction holds the progress of the animation, and the task
   * holds the frame that would advance it.
   */
  #stopAnimation(): void {
    this.interaction.cancelAnimation();
    this.#animation.cancel();
  }

  /** Applies the limits to the current rectangle. */
  #refit(): void {
    const rect = this.rectGeometry;
    this.interaction.setExtent(this.interaction.extent(rect), rect);
  }

  #updateCursor(): void {
    this.target.style.cursor = this.interaction.cursor;
  }
}
