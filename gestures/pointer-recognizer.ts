import type { PointerGestureEvent } from './pointer-event.ts';
import { PointerGesture } from './pointer-gesture.ts';
import {
  type PointerGestureOptions,
  type PointerPreset,
  type PointerRecognizerOptions,
  pointerDefaults,
} from './pointer-options.ts';
import { GestureRecognizer, mergeOptions } from './recognizer.ts';
import { checkTargetRules, type GestureTargetQuery } from './target.ts';

/**
 * Recognizes the gesture that its options describe, such as a drag, a tap or a pinch. Each pointer belongs to at most
 * one gesture.
 */
export class PointerGestureRecognizer extends GestureRecognizer<
  PointerEvent,
  PointerGestureEvent,
  PointerGestureOptions,
  PointerGesture
> {
  readonly supportedInputTypes: ReadonlySet<string>;
  readonly targetIdentifier: ((query: GestureTargetQuery) => unknown) | undefined;
  readonly shouldAcceptInput: (event: PointerEvent) => boolean;
  readonly shouldCreateGestureCallback: (event: PointerEvent) => boolean;

  constructor(options: PointerRecognizerOptions, preset: PointerPreset = {}) {
    const merged = mergeOptions<PointerGestureOptions>(pointerDefaults, preset, options);
    checkTargetRules(merged);
    if (merged.maxPointersWhileActive < merged.minPointersToStart) {
      throw new Error('maxPointersWhileActive must be greater than minPointersToStart');
    }
    super(merged);
    this.supportedInputTypes = new Set(merged.supportedInputTypes);
    this.targetIdentifier = merged.targetIdentifier;
    this.shouldAcceptInput = merged.shouldAcceptInput;
    this.shouldCreateGestureCallback = merged.shouldCreateGesture;
  }

  shouldProcess(event: Event): boolean {
    return (
      this.manager !== undefined &&
      this.supportedEventTypes.has(event.type) &&
      this.supportedInputTypes.has((event as PointerEvent).pointerType) &&
      this.shouldAcceptInput(event as PointerEvent)
    );
  }

  override processEvent(event: PointerEvent): void {
    if (this.attemptToJoinExistingGesture(event)) return;
    if (this.shouldCreateGesture(event) && this.shouldCreateGestureCallback(event)) this.createGesture(event);
    else if (this.shouldUpdateGesture(event)) this.updateGesture(event);
  }

  isStartingInput(event: PointerEvent): boolean {
    return event.type === 'pointerdown';
  }

  identifyInputEvent(event: PointerEvent): number {
    return event.pointerId;
  }

  gestureFactory(): PointerGesture {
    return new PointerGesture(this, this.options);
  }

  /** Offers a new press to the current gestures. Returns whether one has accepted it. */
  attemptToJoinExistingGesture(event: PointerEvent): boolean {
    if (event.type !== 'pointerdown' || this.activeGestures.has(event.pointerId)) return false;
    for (const gesture of this.distinctGestures()) {
      if (!gesture.canAddPointer(event)) continue;
      // Stored first, because a handler may end the gesture immediately, which must release this pointer, too.
      this.activeGestures.set(event.pointerId, gesture);
      gesture.addPointer(event);
      return true;
    }
    return false;
  }

  /**
   * Called when another gesture has claimed a pointer. Checked again in the next frame, because this recognizer may
   * receive the same input only later, and start a gesture with it.
   */
  onInputCaptured(pointerId: number, gestureId: string): void {
    const yieldPointer = () => {
      const gesture = this.activeGestures.get(pointerId);
      if (gesture && gesture.id !== gestureId) gesture.cancel();
    };
    yieldPointer();
    requestAnimationFrame(yieldPointer);
  }

  cancelActiveGestures(): void {
    for (const gesture of this.distinctGestures()) gesture.cancel();
  }

  completeActiveGestures(): void {
    for (const gesture of this.distinctGestures()) gesture.complete();
  }
}
