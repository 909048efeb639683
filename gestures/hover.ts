/*
 * Turns mouse input on the manager's element into a lasting hover gesture that reports the target
 * under the mouse. The recognizer filters the events, sends pointer events along the inherited
 * path, and hands key events directly to its running gestures. For each pointer event, the gesture
 * first refreshes its target if a check is due, then computes an event from this input alone, and
 * may end and restart the hover if the target has changed. The previous event and the time of the
 * last check carry over from one input to the next.
 */
import type { PointerGestureEvent } from './pointer-event.ts';
import { computeGestureEvent } from './pointer-event.ts';
import { PointerGesture } from './pointer-gesture.ts';
import type { PointerInput } from './pointer-input.ts';
import { type PointerRecognizerOptions, pointerPresets } from './pointer-options.ts';
import { PointerGestureRecognizer } from './pointer-recognizer.ts';
import { type GestureTargetQuery, pointerTargetQuery, satisfiesTargetRules } from './target.ts';
import { GestureEventPhase, GestureInputType } from './vocabulary.ts';

/** Minimum time between two checks for the target while the mouse moves, because they may be slow. */
const targetCheckInterval = 50;

/** Follows the mouse over the manager's element, with or without a pressed button, and reports the target below it. */
export class HoverGestureRecognizer extends PointerGestureRecognizer {
  constructor(options: PointerRecognizerOptions) {
    super(options, pointerPresets.hover);
  }

  override gestureFactory(): HoverGesture {
    return new HoverGesture(this, this.options);
  }

  /**
   * A release or a move can start a hover as well, so one can begin while the mouse is already
   * over the element and no new `pointerenter` comes.
   */
  override isStartingInput(event: PointerEvent): boolean {
    return (
      event.type === 'pointerenter' ||
      event.type === 'pointerup' ||
      (event.type === 'pointermove' && event.target === this.manager?.inputTarget)
    );
  }

  override attemptToJoinExistingGesture(): boolean {
    return false;
  }

  /** Accepts all key events, because modifiers may change the cursor, but pointer events only on the element itself. */
  override shouldProcess(event: Event): boolean {
    if (!this.manager) return false;
    if (event instanceof KeyboardEvent) return true;
    return event.target === this.manager.inputTarget && super.shouldProcess(event);
  }

  /**
   * A key event has no position to parse, so it only updates hovers that exist and can't begin
   * one.
   */
  override processEvent(event: PointerEvent | KeyboardEvent): void {
    if (!(event instanceof KeyboardEvent)) {
      super.processEvent(event);
      return;
    }
    for (const gesture of this.distinctGestures()) (gesture as HoverGesture).processKeyboardModifiedEvent(event);
  }
}

export class HoverGesture extends PointerGesture {
  /**
   * Time stamp of the last check in `updateGestureTargetIfReady`. The lookup in `start` doesn't
   * change it.
   */
  lastTargetCheckTime = 0;

  override parseInputEvent(event: PointerEvent): PointerGestureEvent {
    const input = this.read(event);
    // Must come before the event is computed, because the event takes its target from
    // `this.gestureTarget`.
    this.updateGestureTargetIfReady(input);
    const parsed = computeGestureEvent({
      gestureId: this.id,
      gestureTarget: this.gestureTarget,
      name: this.options.gestureName,
      phase: this.parseGestureEventPhaseFromInput(event),
      pointerInput: [input],
      triggeringInput: input,
    });
    // Runs before the caller can emit the parsed event, so handlers hear the end of the old
    // target, the start of the new one, and then this update.
    this.processEventForTargetChangeRestart(parsed);
    return parsed;
  }

  override parseGestureEventPhaseFromInput(event: PointerEvent): GestureEventPhase {
    // A type that isn't in the table, such as `pointercancel`, cancels the hover.
    return phases[event.type] ?? GestureEventPhase.cancel;
  }

  /**
   * Also ends the hover when its target no longer meets the rules, for example when one is
   * required and the mouse has moved to a place without any.
   */
  override satisfiesCompleteCriteria(event: PointerGestureEvent): boolean {
    return super.satisfiesCompleteCriteria(event) || !satisfiesTargetRules(this.options, this.gestureTarget);
  }

  /**
   * Clears the waiting events, which would otherwise be emitted before this one. Sets the phase
   * itself, because the input that starts a hover may be a move or a release, which parse as
   * updates. The target is looked up regardless of the interval.
   */
  override start(event: PointerGestureEvent): void {
    this.eventCache = [];
    const gestureTarget = this.identifyGestureTarget(hoverTargetQuery(this, event.triggeringInput));
    super.start({ ...event, phase: GestureEventPhase.start, gestureTarget });
  }

  /**
   * The mouse counts as one pointer, however many of its buttons are held.
   */
  override emit(event: PointerGestureEvent): void {
    super.emit({ ...event, pointersDown: event.triggeringInput.buttons ? 1 : 0 });
  }

  /**
   * A press or release is checked at once, a move only if no button is held and more than 50 ms
   * have passed. After a check at 1001, a move at 1051 keeps the old target and one at 1052 looks
   * again. Other types keep the target that was found last.
   */
  updateGestureTargetIfReady(input: PointerInput): void {
    const pressed = input.eventType === 'pointerdown' || input.eventType === 'pointerup';
    const due = input.timeStamp - this.lastTargetCheckTime > targetCheckInterval;
    if (!pressed && !(input.eventType === 'pointermove' && !input.buttons && due)) return;
    this.lastTargetCheckTime = input.timeStamp;
    this.gestureTarget = this.identifyGestureTarget(hoverTargetQuery(this, input));
  }

  /**
   * When the mouse moves directly from one target to another, emits the end of the old one and the start of the new
   * one.
   */
  processEventForTargetChangeRestart(event: PointerGestureEvent): void {
    const { previousEvent } = this;
    if (!this.isStarted || !this.options.requireIdentifiedTargetToStart || !previousEvent) return;
    // If either target is missing, this isn't a direct change, and `satisfiesCompleteCriteria`
    // decides whether the hover ends.
    if (event.phase !== GestureEventPhase.update || !event.gestureTarget || !previousEvent.gestureTarget) return;
    if (event.gestureTarget === previousEvent.gestureTarget) return;
    // Built from the previous event, so that it still names the old target. The gesture itself
    // goes on under the same id.
    this.emit({ ...previousEvent, phase: GestureEventPhase.complete });
    this.emit({ ...event, phase: GestureEventPhase.start });
  }

  /** Emits the last event again with the current modifier keys. */
  processKeyboardModifiedEvent(event: KeyboardEvent): void {
    const { previousEvent } = this;
    if (!this.isStarted || !previousEvent) return;
    const { timeStamp, ctrlKey, altKey, metaKey, shiftKey } = event;
    // Keeps the event type and buttons of the last pointer input, so the target check follows the
    // rules for that input, but with the key event's time.
    const input = { ...previousEvent.triggeringInput, timeStamp, ctrlKey, altKey, metaKey, shiftKey };
    this.updateGestureTargetIfReady(input);
    const { gestureTarget } = this;
    this.emit({ ...previousEvent, timeStamp, gestureTarget, triggeringInput: input, pointerInput: [input] });
  }
}

function hoverTargetQuery(gesture: HoverGesture, input: PointerInput): GestureTargetQuery {
  // The last two fields override those of the shared query.
  return { ...pointerTargetQuery(gesture, input), inputType: GestureInputType.mouse, size: 0 };
}

/**
 * A release is an update, because the mouse is still over the element.
 */
const phases: Readonly<Record<string, GestureEventPhase>> = {
  pointerenter: GestureEventPhase.start,
  pointermove: GestureEventPhase.update,
  pointerup: GestureEventPhase.update,
  pointerdown: GestureEventPhase.update,
  pointerleave: GestureEventPhase.complete,
};
