/*
 * Turns pointer, wheel and keyboard input, and states from remote controls, into positions of a
 * cover, and paints it on a canvas. `RevealerInteraction` holds the direction and extent; the
 * controller holds the viewport, the look and the input mode. Pointer and wheel moves go through
 * `#followHand`, arrow keys and resets through `#afterKeyboardAction`, remote states through
 * `follow`. The edge can move over time by `#glide`, towards a target, or by `#animation`, so a
 * new movement stops what could pull against it. A viewport is needed first: until `setSize` gives
 * one, nothing is drawn and a reset waits.
 */
import type { Point, Size } from '#common';
import {
  GestureEventPhase,
  GestureManager,
  type KeyboardGestureEvent,
  type PointerGestureEvent,
  type WheelGestureEvent,
} from '#gestures';
import {
  type FocusIndicatorProfile,
  FrameTask,
  Glide,
  OverlayController,
  type OverlayInputMode,
  type OverlayListeners,
  prefersReducedMotion,
} from '#widgets/overlay';
import { type CoverLook, drawCover, type PatternMode } from './cover-drawing.ts';
import type { RevealDirection } from './reveal-direction.ts';
import { arrowHotkeys, createRevealerRecognizers, leavingHotkeys } from './revealer-gestures.ts';
import { type CoverMove, type CoverMoveResult, RevealerInteraction } from './revealer-interaction.ts';
import { isRevealerRemoteState, type RevealerRemoteState, remoteStateKey } from './revealer-remote-state.ts';

/**
 * The image is left out because `draw` asks for it anew each time.
 */
type Look = Omit<CoverLook, 'image'>;

interface CoverListeners extends OverlayListeners {
  direction?: (direction: RevealDirection) => void;
  resetComplete?: () => void;
}

/** The canvas that covers the screen. Converts input to movements of the cover, and draws it. */
export class RevealerController extends OverlayController<RevealerRemoteState> {
  /** Without a `constraintViewport`, because this cover's viewport is the screen itself. */
  readonly interaction = new RevealerInteraction();
  /**
   * `declare` only narrows the type. A real field would be initialised after `super()` and replace
   * the object of the base class.
   */
  declare protected tell: CoverListeners;
  readonly #gestures: GestureManager;
  readonly #listening = new AbortController();
  readonly #animation = new FrameTask((now) => this.#animate(now));
  /**
   * Runs for each step of a glide. A glide that follows a remote control isn't reported, because
   * the state would go back to its sender.
   */
  readonly #glide = new Glide<{ extent: number }>(({ extent }, isOwnInput) => {
    this.interaction.setExtent(extent, this.#viewport);
    this.#show({ report: isOwnInput });
  });
  #viewport: Size = { width: 0, height: 0 };
  #look: Look = { colour: '#1E1A28', opacity: 1, mode: 'overlay', focus: null };
  #arrowStep = 100;
  #inputMode: OverlayInputMode = 'indirect';
  #keyboardInputEnabled = true;
  #hover: Point | null = null;
  /**
   * The pointer whose press began a direct gesture. Stays null in indirect mode, where
   * `#endContact` therefore does nothing.
   */
  #contactId: number | null = null;
  /**
   * Whether a reset was requested before the viewport was known. `setSize` makes up for it.
   */
  #resetPending = false;

  constructor({ canvas }: { canvas: HTMLCanvasElement }) {
    super({ canvas, isState: isRevealerRemoteState, keyOf: remoteStateKey });
    this.#hear('pointerdown', (event) => this.#contact(event));
    this.#hear('pointermove', (event) => this.#hoverAt(this.positionOf(event)));
    this.#hear('pointerleave', () => this.#hoverAt(null));
    this.#hear('pointerup', (event) => this.#endContact(event, true));
    this.#hear('pointercancel', (event) => this.#endContact(event, false));
    this.#gestures = new GestureManager({ target: canvas, shouldPreventScrolling: true });
    const recognizers = createRevealerRecognizers({
      tap: ({ phase }) => phase === GestureEventPhase.complete && this.tell.tap?.(),
      drag: (event) => this.#drag(event),
      wheel: (event) => this.#wheel(event),
      keyboard: (event) => this.#key(event),
    });
    for (const recognizer of recognizers) this.#gestures.addGestureRecognizer(recognizer);
    this.#updateCursor();
  }

  /** Called after a change of size, which clears the canvas. */
  setSize(width: number, height: number, dpr: number): void {
    const { interaction } = this;
    // Must be read before `#stopAnimation` ends the reset.
    const wasResetting = interaction.isResetAnimating;
    this.#viewport = { width, height };
    interaction.cancelPointerCoordinates();
    this.#stopAnimation();
    this.#glide.cancel();
    // An interrupted reset jumps to its end, which is the full length of the axis. Since no more
    // frames follow, `resetComplete` is called here and not in `#animate`.
    interaction.setExtent(wasResetting ? this.#axisSize : interaction.extent(this.#viewport), this.#viewport);
    this.resized({ width, height, dpr });
    if (wasResetting) this.tell.resetComplete?.();
    if (this.#resetPending) this.requestReset();
    this.#updateCursor();
    // Draw now, not on the next frame: until then the screen below would be visible.
    this.draw();
  }

  setBackgroundColor(colour: string): void {
    this.#restyle({ colour });
  }

  setBackgroundAlpha(opacity: number): void {
    this.#restyle({ opacity });
  }

  setPatternMode(mode: PatternMode): void {
    this.#restyle({ mode });
  }

  setDirection(direction: RevealDirection): void {
    this.#stopAnimation();
    // The direction listener isn't called, as the change came from outside.
    if (this.interaction.setDirection(direction)) this.#show({ report: true });
  }

  /** Does nothing: this cover has no handle, only a line at its edge. */
  setHandleIndicator(_indicator: string): void {}

  setArrowStepSize(pixels: number): void {
    this.#arrowStep = pixels;
  }

  setInputMode(mode: OverlayInputMode): void {
    // Without this, setting the same mode again would end a gesture in progress.
    if (mode === this.#inputMode) return;
    this.#inputMode = mode;
    this.#hover = null;
    this.#releaseContact();
    // A glide towards a remote state goes on; only the teacher's own movement belongs to the old
    // mode.
    if (this.#glide.isOwnInput) this.#glide.cancel();
    if (this.interaction.isPointerGestureActive) this.interaction.endPointerGesture(this.#viewport, false);
    this.#updateCursor();
  }

  /** A running reset isn't stopped. */
  setKeyboardInputEnabled(enabled: boolean): void {
    this.#keyboardInputEnabled = enabled;
    if (!enabled && !this.interaction.isResetAnimating) this.#stopAnimation();
  }

  setFocusIndicatorProfile(profile: FocusIndicatorProfile | null): void {
    this.#restyle({ focus: profile });
  }

  onDirectionChange(listener?: (direction: RevealDirection) => void): void {
    this.tell.direction = listener;
  }

  onResetComplete(listener?: () => void): void {
    this.tell.resetComplete = listener;
  }

  requestReset(): void {
    // Without a length there is nothing to close yet, so the request is kept for `setSize`.
    this.#resetPending = this.#axisSize === 0;
    if (this.#resetPending) return;
    this.#glide.cancel();
    this.interaction.requestReset(this.#viewport, performance.now(), prefersReducedMotion());
    this.#afterKeyboardAction();
    // If the reset needed no animation, `#animate` won't run to report its end.
    if (!this.interaction.isResetAnimating) this.tell.resetComplete?.();
  }

  buildRemoteState(): RevealerRemoteState | null {
    return this.interaction.buildRemoteState(this.#viewport);
  }

  override destroy(): void {
    // Removes all listeners that `#hear` added.
    this.#listening.abort();
    this.#releaseContact();
    this.#gestures.destroy();
    super.destroy();
    for (const task of [this.#animation, this.#glide]) task.destroy();
  }

  protected get isMeasured(): boolean {
    return this.#axisSize > 0;
  }

  protected follow(state: RevealerRemoteState, { immediate }: { immediate: boolean }): void {
    this.#stopAnimation();
    // May change the direction, and with it the axis, so `#axisSize` must be read after this. A
    // coverage of 0.25 is 480 pixels on a horizontal axis of 1920, but 270 on a vertical one of
    // 1080.
    const resolved = this.interaction.resolveRemoteState(state);
    if (!resolved) return;
    if (resolved.directionChanged) this.tell.direction?.(this.interaction.direction);
    const extent = this.interaction.boundExtent(resolved.coverage * this.#axisSize, this.#viewport);
    if (immediate) this.interaction.setExtent(extent, this.#viewport);
    else this.#glideTo(extent, { isOwnInput: false });
    this.#updateCursor();
  }

  protected draw(): void {
    const { interaction, context } = this;
    if (!context || !this.isMeasured) return;
    const place = {
      direction: interaction.direction,
      extent: interaction.extent(this.#viewport),
      dpr: this.dpr,
    };
    drawCover(context, place, { ...this.#look, image: this.image.fillFor(context) });
  }

  get #axisSize(): number {
    return this.interaction.axisSize(this.#viewport);
  }

  /** In direct mode, pressing moves the edge immediately, before a gesture has been recognised. */
  #contact(event: PointerEvent): void {
    // Other mouse buttons don't move the edge. Touch and pen aren't checked for a button.
    if (this.#inputMode !== 'direct' || (event.pointerType === 'mouse' && event.button !== 0)) return;
    this.#hover = this.positionOf(event);
    const { accepted, ...move } = this.interaction.beginDirectPointerGesture(this.#hover, this.#viewport);
    // A refused press leaves a running glide or animation alone and isn't captured.
    if (!accepted) {
      this.#updateCursor();
      return;
    }
    this.#glide.cancel();
    this.#stopAnimation();
    this.#contactId = event.pointerId;
    // Capturing keeps the movements coming when the pointer leaves the canvas.
    attempt(() => this.canvas.setPointerCapture(event.pointerId));
    this.tell.interactionStart?.('pointer');
    this.#followHand(move);
  }

  /**
   * Ends a press even if no drag was recognised, for example after a short touch.
   */
  #endContact(event: PointerEvent, completed: boolean): void {
    if (event.pointerId === this.#contactId) this.#endGesture(completed);
  }

  #drag(event: PointerGestureEvent): void {
    const { interaction } = this;
    if (event.final) {
      // `#endContact` may have ended the gesture already, and it must not end twice.
      if (interaction.isPointerGestureActive) this.#endGesture(event.phase === GestureEventPhase.complete);
      return;
    }
    if (interaction.isResetAnimating) return;
    const isDirect = this.#inputMode === 'direct';
    // The drag may have begun while the cover was closing.
    if (!isDirect && !interaction.isPointerGestureActive) {
      this.tell.interactionStart?.('pointer');
      interaction.beginPointerGesture();
    }
    // After a press in direct mode the edge may still be gliding to the pointer. The drag then
    // moves the target of that glide instead of stopping it.
    const keepsTarget = isDirect && this.#glide.isOwnInput;
    if (!keepsTarget) this.#glide.cancel();
    this.#stopAnimation();
    const { x, y } = event.deltaTranslation;
    this.#followHand(
      isDirect
        ? interaction.movePointerTo(event.center, x, y, this.#viewport, keepsTarget)
        : interaction.movePointerBy(x, y, this.#viewport),
    );
  }

  #endGesture(completed: boolean): void {
    this.#releaseContact();
    // A cancelled gesture stops its glide on the way. After a completed one the glide may go on,
    // and `endPointerGesture` is told so.
    if (!completed && this.#glide.isOwnInput) this.#glide.cancel();
    const isGliding = this.#glide.isOwnInput;
    const snapped = this.interaction.endPointerGesture(this.#viewport, completed, isGliding);
    if (snapped) {
      this.#glide.cancel();
      this.#show({ report: true });
    }
    this.#updateCursor();
  }

  #wheel({ isTranslating, deltaTranslation, phase }: WheelGestureEvent): void {
    const ended = phase === GestureEventPhase.complete || phase === GestureEventPhase.cancel;
    if (ended || !isTranslating || this.#axisSize === 0 || this.interaction.isResetAnimating) return;
    // Quick turns of the wheel add up: if the edge is at 340 on its way to 400, the next step
    // starts from 400. A remote glide isn't continued but stopped.
    const from = this.#glide.isOwnInput ? this.#glide.target?.extent : undefined;
    if (from === undefined) this.#glide.cancel();
    this.#stopAnimation();
    this.#followHand(this.interaction.moveByWheel(deltaTranslation.x, deltaTranslation.y, this.#viewport, from));
  }

  #key({ phase, hotkey }: KeyboardGestureEvent): void {
    const isFirst = phase === GestureEventPhase.start;
    if (!this.#keyboardInputEnabled || !(isFirst || phase === GestureEventPhase.update)) return;
    if (leavingHotkeys.includes(hotkey)) {
      // A held key leaves only once, while a held arrow key goes on moving the edge.
      if (!isFirst) return;
      // Without a listener for leaving, the key closes the cover instead.
      if (this.tell.escape) this.tell.escape();
      else this.requestReset();
      return;
    }
    const arrow = arrowHotkeys.get(hotkey);
    if (!arrow || this.#axisSize === 0) return;
    if (isFirst) this.tell.interactionStart?.('keyboard');
    this.#glide.cancel();
    const now = performance.now();
    const move = this.interaction.moveByArrow(arrow, this.#arrowStep, this.#viewport, now, prefersReducedMotion());
    if (move.directionChanged) this.tell.direction?.(this.interaction.direction);
    if (move.moved) this.#afterKeyboardAction();
  }

  /** Applies a movement from the teacher's input. Moves the edge smoothly if it has a target. */
  #followHand(move: CoverMove | CoverMoveResult): void {
    if (move.directionChanged) this.tell.direction?.(this.interaction.direction);
    // A move without a target has already been applied to the interaction, so it only needs to be
    // shown.
    if ('targetExtent' in move && move.targetExtent !== null && move.moved) {
      this.#glideTo(move.targetExtent, { isOwnInput: true });
    } else if (move.moved || move.directionChanged) this.#show({ report: true });
    this.#updateCursor();
  }

  #glideTo(extent: number, { isOwnInput }: { isOwnInput: boolean }): void {
    this.#glide.to({ extent }, { from: { extent: this.interaction.extent(this.#viewport) }, isOwnInput });
  }

  /**
   * With an animation, the next frame makes the first step; otherwise the change is complete and
   * is shown at once.
   */
  #afterKeyboardAction(): void {
    if (this.interaction.isAnimating) this.#animation.request();
    else this.#show({ report: true });
  }

  #animate(now: number): void {
    // Read first, because the last step of a reset clears it. Only a reset reports its end, an
    // arrow step doesn't.
    const wasResetting = this.interaction.isResetAnimating;
    if (this.interaction.advanceAnimation(now, this.#viewport, prefersReducedMotion())) this.#show({ report: true });
    if (this.interaction.isAnimating) this.#animation.request();
    else if (wasResetting) this.tell.resetComplete?.();
  }

  #stopAnimation(): void {
    this.interaction.cancelAnimation();
    this.#animation.cancel();
  }

  #show({ report }: { report: boolean }): void {
    this.#updateCursor();
    if (report) this.emitter.schedule();
    this.redraw.request();
  }

  /**
   * Changes of the look are redrawn but not reported.
   */
  #restyle(change: Partial<Look>): void {
    this.#look = { ...this.#look, ...change };
    this.redraw.request();
  }

  #hoverAt(position: Point | null): void {
    // Only the direct mode has a cursor that depends on the position.
    if (this.#inputMode !== 'direct') return;
    this.#hover = position;
    this.#updateCursor();
  }

  #updateCursor(): void {
    const { interaction } = this;
    const hovered = this.#hover ? interaction.directCursorAt(this.#hover, this.#viewport) : 'default';
    this.canvas.style.cursor = this.#inputMode === 'direct' ? hovered : interaction.cursor;
  }

  #releaseContact(): void {
    const id = this.#contactId;
    // Cleared before the release, so that a later `pointerup` of this pointer doesn't end another
    // gesture.
    this.#contactId = null;
    if (id !== null) attempt(() => this.canvas.releasePointerCapture(id));
  }

  /** Handles only the primary pointer. */
  #hear(name: `pointer${'down' | 'move' | 'leave' | 'up' | 'cancel'}`, listener: (event: PointerEvent) => void): void {
    const { signal } = this.#listening;
    this.canvas.addEventListener(name, (event) => event.isPrimary && listener(event), { signal });
  }
}

/** The pointer may not exist any more, and capturing it isn't essential. */
function attempt(capture: () => void): void {
  try {
    capture();
  } catch {
    // See above.
  }
}
