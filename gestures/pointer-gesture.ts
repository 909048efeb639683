/*
 * Follows one gesture from its first press to completion or cancellation. A press goes through
 * addPointer, which sets a new baseline. Other events go through processEvent, which turns each
 * into a gesture event and then cancels, waits, emits or lifts a pointer. Pressed pointers are
 * kept in inputSessions, and distances and times count from initialEvent. Events that arrive
 * before the start criteria are met wait in eventCache. A single timer serves both the pending
 * press and the wait for another tap, so each step that changes the state stops it first.
 */
import { Gesture } from './gesture.ts';
import { InputSessions } from './input-sessions.ts';
import { computeGestureEvent, type PointerGestureEvent } from './pointer-event.ts';
import { type PointerInput, parsePointerInput } from './pointer-input.ts';
import type { PointerGestureOptions } from './pointer-options.ts';
import { distanceBetween } from './points.ts';
import { type GestureTargetQuery, pointerTargetQuery, satisfiesTargetRules } from './target.ts';
import { GestureEventPhase, GestureInputType } from './vocabulary.ts';

/**
 * A gesture of one or more pointers. Once its start criteria are met, it emits every change. Whenever a pointer is
 * added or lifted, the baseline is reset, because the middle of the pointers jumps.
 */
export class PointerGesture extends Gesture<PointerEvent, PointerGestureEvent, PointerGestureOptions> {
  readonly inputSessions = new InputSessions();
  gestureTarget: unknown;
  pressCount = 0;
  tapCount = 0;
  /** Timer for a pending press, or for the next tap. The two never overlap. */
  activeTimeout: ReturnType<typeof setTimeout> | undefined;

  override init(event: PointerEvent): void {
    this.addPointer(event);
  }

  processEvent(event: PointerEvent): void {
    // Checked before parsing, because parsing updates the input sessions, and an ignored event
    // must not change them.
    if (this.hasEnded || this.#isRepeatedPenMove(event) || this.#isOfLiftedPointer(event)) return;
    const parsed = this.parseInputEvent(event);
    // Set after parsing, so that the new event is still compared with the one before it. Releases
    // and cancellations aren't stored, so a later complete or cancel without an argument reports
    // the last move or baseline.
    if (parsed.phase === GestureEventPhase.update) this.previousEvent = parsed;

    // The order matters. A release that exceeds an active limit cancels the gesture before it can
    // count as a tap, and a release while still pending reaches #wait, which cancels.
    if (parsed.phase === GestureEventPhase.cancel) this.cancel(parsed);
    else if (parsed.phase === GestureEventPhase.start) this.rejoinPointer(event);
    else if (this.isPending) this.#wait(parsed);
    else if (this.satisfiesCancelActiveCriteria(parsed)) this.cancel(parsed);
    else if (this.satisfiesCompleteCriteria(parsed)) this.removePointer(parsed);
    else this.emit(parsed);
  }

  parseInputEvent(event: PointerEvent): PointerGestureEvent {
    const input = this.read(event, this.options);
    // The session is updated first, because the active inputs passed below are read from it.
    this.inputSessions.update(input);
    return computeGestureEvent({
      gestureId: this.id,
      gestureTarget: this.gestureTarget,
      name: this.options.gestureName,
      phase: this.parseGestureEventPhaseFromInput(event),
      pointerInput: this.inputSessions.getActiveRecentInput(),
      triggeringInput: input,
      baseline: this.initialEvent,
      previous: this.previousEvent,
      pointersDown: this.inputSessions.maxActiveCount,
      tapCount: this.tapCount,
      pressCount: this.pressCount,
    });
  }

  parseGestureEventPhaseFromInput(event: PointerEvent): GestureEventPhase {
    // A type without an entry, such as pointercancel, ends the gesture.
    return phases[event.type] ?? GestureEventPhase.cancel;
  }

  identifyGestureTarget(query: GestureTargetQuery): unknown {
    return this.options.targetIdentifier?.(query);
  }

  addPointer(event: PointerEvent): void {
    // Ends a running tap wait, which would otherwise finish the gesture in the middle of this
    // press.
    this.stopTimer();
    const input = this.read(event);
    this.inputSessions.start(input);
    // Counted before the baseline is made, so that its event has the new count. If two pointers
    // are needed, the first finger leaves the count at 0 and the second raises it to 1.
    if (this.inputSessions.maxActiveCount >= this.options.minPointersToStart) this.pressCount++;
    const baseline = this.createGestureBaseline(input);
    if (this.isStarted) {
      // A further press is reported as a change, since the gesture has already started.
      this.emit({ ...baseline, phase: GestureEventPhase.update });
      this.#capture([input.pointerId]);
    } else if (this.satisfiesStartCriteria(baseline)) {
      this.start(baseline);
    } else {
      // Stored after the baseline has emptied the cache, so that the timer below finds an event
      // even if the pointer never moves.
      this.eventCache = [baseline];
      const { minTimePending } = this.options;
      // The default of negative infinity needs no timer. The press preset waits 500 ms.
      if (minTimePending > 0) {
        this.activeTimeout = setTimeout(() => this.recheckLastEventToStartPendingPress(), minTimePending);
      }
    }
  }

  /**
   * Handles a press of a pointer that the gesture already has: a mouse that was pressed again, or a pointer whose
   * release was missed.
   */
  rejoinPointer(event: PointerEvent): void {
    // Without this, canAddPointer would refuse the press, because the pointer still has a session.
    this.inputSessions.delete(event.pointerId);
    if (this.canAddPointer(event)) this.addPointer(event);
  }

  removePointer(event: PointerGestureEvent): void {
    this.stopTimer();
    const { options, inputSessions } = this;
    // Ended first, so that the remaining count leaves this pointer out.
    const lifted = inputSessions.end(event.triggeringInput);
    const remaining = inputSessions.activeCount;
    const wasTap = lifted.duration < options.tapMaxPressTime;
    // Only the last pointer to be lifted can add a tap, so two fingers count once. With a limit of
    // 250 ms, a press of 249 ms is a tap and one of 250 ms isn't.
    if (remaining === 0 && wasTap && inputSessions.maxActiveCount >= options.minPointersToStart) this.tapCount++;
    if (remaining > 0) this.createGestureBaseline(event.triggeringInput);

    // By default at least one pointer must stay, so the last release completes at once. A double
    // tap allows 0: its first release gives one tap of two and waits 300 ms, and its second
    // completes it.
    if (remaining < options.minPointersWhileActive) this.complete(event);
    else if (remaining === 0 && this.tapCount >= options.maxTapsToWaitFor) this.complete(event);
    else if (remaining === 0) this.activeTimeout = setTimeout(() => this.#endTapWait(event), options.tapWaitTime);
  }

  /** Whether another pointer's press can become part of this gesture. */
  canAddPointer(event: PointerEvent): boolean {
    const { options, inputSessions } = this;
    const input = this.read(event);
    if (options.requireIdentifiedTargetToStart || options.requireAbsentTargetToStart) {
      const target = this.identifyGestureTarget(pointerTargetQuery(this, input));
      if (!satisfiesTargetRules(options, target)) return false;
      // Targets are compared by identity, so the identifier must return the same object for the
      // same target.
      if (options.requireIdentifiedTargetToStart && target !== this.gestureTarget) return false;
    }
    const sinceBaseline = this.initialEvent ? input.timeStamp - this.initialEvent.timeStamp : 0;
    // Every limit is strict. With a maximum of one pointer, a second finger is refused during a
    // press, but a new press is possible once the first is lifted. The time counts from the latest
    // baseline, not from the first press.
    return (
      event.type === 'pointerdown' &&
      !inputSessions.has(input.pointerId) &&
      inputSessions.activeCount < options.maxPointersWhileActive &&
      input.pointerSize > options.minPointerSize &&
      input.pointerSize < options.maxPointerSize &&
      distanceBetween(input.location, this.previousEvent?.center) < options.maxDistanceBetweenInitialInputs &&
      sinceBaseline < options.maxTimeBetweenInitialInputs
    );
  }

  /**
   * Starts the gesture once a press has lasted long enough. Uses the last waiting event, because a finger that doesn't
   * move sends none.
   */
  recheckLastEventToStartPendingPress(): void {
    const last = this.eventCache.at(-1) ?? this.initialEvent;
    if (!this.isPending || !last) return;
    // The last event still has the time at which it was sent. For a motionless press that is the
    // baseline's, which would fail a minimum of 500 ms although the timer has run that long.
    const event = { ...last, totalTime: this.options.minTimePending };
    if (!this.satisfiesStartCriteria(event)) return;
    this.eventCache.pop();
    this.start(event);
  }

  /** Resets the baseline to the pointers that are pressed now, and their positions. */
  createGestureBaseline(input: PointerInput): PointerGestureEvent {
    const pointerInput = this.inputSessions.getActiveRecentInput();
    // Looked up only while one pointer is pressed and no target is known, so a second finger can't
    // change it.
    if (pointerInput.length === 1 && !this.gestureTarget) {
      this.gestureTarget = this.identifyGestureTarget(pointerTargetQuery(this, input));
    }
    // Gets no baseline or previous event, because the result becomes both.
    const baseline = computeGestureEvent({
      gestureId: this.id,
      gestureTarget: this.gestureTarget,
      name: this.options.gestureName,
      phase: GestureEventPhase.start,
      pointerInput,
      triggeringInput: input,
      pointersDown: this.inputSessions.maxActiveCount,
      tapCount: this.tapCount,
      pressCount: this.pressCount,
    });
    this.initialEvent = baseline;
    this.previousEvent = baseline;
    // The waiting events were measured from the old baseline.
    this.eventCache = [];
    return baseline;
  }

  override start(event: PointerGestureEvent): void {
    this.stopTimer();
    super.start(event);
    // Follows the start, because #capture does nothing until the gesture has started.
    this.#capture(this.inputSessions.activeIds);
  }

  override complete(event = this.previousEvent): void {
    this.stopTimer();
    if (this.hasEnded) return;
    const { tapCount, pressCount, inputSessions } = this;
    // The counts are read again, because removePointer raises tapCount after the event was
    // computed. A single tap would otherwise report 0 taps.
    super.complete(
      event && { ...event, velocity: still, tapCount, pressCount, pointersDown: inputSessions.maxActiveCount },
    );
    for (const recognizer of this.options.captureOnComplete) {
      for (const pointerId of inputSessions.activeIds) recognizer.onInputCaptured(pointerId, this.id);
    }
  }

  override cancel(event = this.previousEvent): void {
    this.stopTimer();
    super.cancel(event && { ...event, velocity: still });
  }

  override destroy(): void {
    // A timer left running would call back into a destroyed gesture.
    this.stopTimer();
    super.destroy();
  }

  satisfiesStartCriteria(event: PointerGestureEvent): boolean {
    const { options } = this;
    const rotation = Math.abs(event.rotation);
    const scaling = Math.abs(event.scale - 1);
    // All minimums must be met, but only one of the combined thresholds. A pinch to scale 0.8
    // gives 0.2, which exceeds 0.1, so it starts without any rotation.
    return (
      this.inputSessions.activeCount >= options.minPointersToStart &&
      this.#hasRequiredButton() &&
      satisfiesTargetRules(options, this.gestureTarget) &&
      event.totalTime >= options.minTimePending &&
      event.totalDistance >= options.minDistancePending &&
      rotation > options.minRotationPending &&
      scaling > options.minScalePending &&
      (event.totalDistance > options.distanceCombinedThresholdPending ||
        rotation > options.rotationCombinedThresholdPending ||
        scaling > options.scaleCombinedThresholdPending)
    );
  }

  satisfiesCancelPendingCriteria(event: PointerGestureEvent): boolean {
    return (
      event.phase === GestureEventPhase.cancel ||
      event.phase === GestureEventPhase.complete ||
      !this.#hasRequiredButton() ||
      !satisfiesTargetRules(this.options, this.gestureTarget) ||
      event.totalDistance > this.options.maxDistancePending ||
      event.totalTime > this.options.maxTimePending
    );
  }

  satisfiesCancelActiveCriteria(event: PointerGestureEvent): boolean {
    return (
      event.phase === GestureEventPhase.cancel ||
      event.totalDistance > this.options.maxDistanceActive ||
      event.totalTime > this.options.maxTimeActive
    );
  }

  satisfiesCompleteCriteria(event: PointerGestureEvent): boolean {
    return event.phase === GestureEventPhase.complete;
  }

  protected read(event: PointerEvent, extras = {}): PointerInput {
    // Without a manager the surface is undefined, so parsePointerInput falls back to the event's
    // target.
    return parsePointerInput(event, extras, this.recognizer?.manager?.inputTarget);
  }

  protected stopTimer(): void {
    clearTimeout(this.activeTimeout);
    this.activeTimeout = undefined;
  }

  #wait(event: PointerGestureEvent): void {
    // Cancelling wins if an event meets both criteria.
    if (this.satisfiesCancelPendingCriteria(event)) this.cancel(event);
    else if (this.satisfiesStartCriteria(event)) this.start(event);
    else this.eventCache.push(event);
  }

  #endTapWait(event: PointerGestureEvent): void {
    // With one tap of two required, the wait ends in a cancellation.
    if (this.isStarted && this.tapCount >= this.options.minTapsToComplete) this.complete(event);
    else this.cancel(event);
  }

  /** Takes pointers from the other recognizers, unless a handler has already ended this gesture. */
  #capture(pointerIds: readonly number[]): void {
    if (!this.isStarted) return;
    // The gesture's own id is passed along, so that onInputCaptured spares this gesture and
    // cancels only others that hold the pointer.
    for (const pointerId of pointerIds) {
      if (this.options.captureEverywhereOnStart) {
        this.recognizer?.manager?.onGlobalPointerInputCaptured(pointerId, this.id);
      } else {
        for (const recognizer of this.options.captureOnStart) recognizer.onInputCaptured(pointerId, this.id);
      }
    }
  }

  #hasRequiredButton(): boolean {
    const { requiredButtonToStart } = this.options;
    // Read from the baseline's input, because a mouse move reports -1 as its button.
    return requiredButtonToStart === undefined || this.initialEvent?.triggeringInput.button === requiredButtonToStart;
  }

  /** Pens may report the same move twice. */
  #isRepeatedPenMove(event: PointerEvent): boolean {
    return (
      event.pointerType === GestureInputType.pen &&
      event.type === 'pointermove' &&
      event.timeStamp === this.previousEvent?.timeStamp
    );
  }

  /**
   * Ignores a lifted pointer until its next press. Between two taps a mouse may move, or click outside the surface,
   * where only the release is received.
   */
  #isOfLiftedPointer(event: PointerEvent): boolean {
    return event.type !== 'pointerdown' && this.inputSessions.get(event.pointerId)?.end !== undefined;
  }
}

const phases: Readonly<Record<string, GestureEventPhase>> = {
  pointerdown: GestureEventPhase.start,
  pointermove: GestureEventPhase.update,
  pointerup: GestureEventPhase.complete,
};

/**
 * Replaces the last velocity when a gesture completes or is cancelled.
 */
const still = { x: 0, y: 0 };
