/*
 * Turns the browser's separate wheel events into gestures with a start, updates and an end. The
 * recognizer lets a suitable event create a gesture and passes the following ones to it, because
 * they all share one id. The gesture converts each event to a step of scale, rotation or
 * translation, emits it, and sets a timeout that completes the gesture if nothing follows. It
 * keeps the first event to fix the type and measure the total time, and the previous one to
 * measure the time step.
 */
import { clamp, type Point } from '#common';
import { Gesture } from './gesture.ts';
import { originOf } from './pointer-input.ts';
import type { PointerGestureRecognizer } from './pointer-recognizer.ts';
import { GestureRecognizer, mergeOptions, type OptionsOf, type RecognizerOptions } from './recognizer.ts';
import { checkTargetRules, type GestureTargetQuery, satisfiesTargetRules, type TargetRules } from './target.ts';
import { GestureEventPhase, GestureInputType } from './vocabulary.ts';

/** A wheel sends no event when it stops. So its gesture ends after this time without an event. */
const completionDelay = 75;

/** The events of wheel gestures. Exactly one of the three `is…` flags is true. */
export interface WheelGestureEvent {
  gestureId: string;
  gestureTarget?: unknown;
  name: string;
  phase: GestureEventPhase;
  timeStamp: number;
  totalTime: number;
  deltaTime: number;
  /**
   * A factor for this step from 0.95 to 1.05, where 1 means no change.
   */
  deltaScale: number;
  deltaRotation: number;
  deltaTranslation: Point;
  isScaling: boolean;
  isRotating: boolean;
  isTranslating: boolean;
  /**
   * The modifier keys are those of the current event, so they can disagree with the `is…` flags,
   * which follow the first event.
   */
  ctrlKey: boolean;
  altKey: boolean;
  metaKey: boolean;
  shiftKey: boolean;
  button: number;
  buttons: number;
  location: Point;
  movement: Point;
  final?: boolean;
}

export type WheelAction = 'zoom' | 'rotate' | 'translate';

export interface WheelGestureOptions extends RecognizerOptions<WheelGestureEvent>, TargetRules {
  /**
   * An action other than `all` also demands its keys at the start: Control for a zoom, Shift for a
   * rotation, neither of them for a translation.
   */
  wheelActionsToRecognize: WheelAction | 'all';
  allowWheelWhileMouseButtonPressed: boolean;
  /** The gestures of these recognizers end when a wheel gesture starts, right after its first event. */
  completeAllOnStart: readonly PointerGestureRecognizer[];
  cancelAllOnStart: readonly PointerGestureRecognizer[];
  /**
   * Asked once per gesture, before its first event is built. The result stays the target until the
   * gesture ends.
   */
  targetIdentifier?: (query: GestureTargetQuery) => unknown;
  shouldAcceptInput: (event: WheelEvent) => boolean;
}

export type WheelRecognizerOptions = OptionsOf<WheelGestureOptions>;

const defaults: Omit<WheelGestureOptions, 'handler'> = {
  gestureName: 'wheel',
  supportedEventTypes: ['wheel'],
  wheelActionsToRecognize: 'all',
  maxSimultaneousGestures: 1,
  requireIdentifiedTargetToStart: false,
  requireAbsentTargetToStart: false,
  allowWheelWhileMouseButtonPressed: false,
  completeAllOnStart: [],
  cancelAllOnStart: [],
  shouldAcceptInput: () => true,
};

/**
 * Combines successive wheel events into one gesture: a zoom with Control, a rotation with Shift, else a translation.
 */
export class WheelGestureRecognizer extends GestureRecognizer<
  WheelEvent,
  WheelGestureEvent,
  WheelGestureOptions,
  WheelGesture
> {
  readonly targetIdentifier: ((query: GestureTargetQuery) => unknown) | undefined;
  readonly shouldAcceptInput: (event: WheelEvent) => boolean;

  constructor(options: WheelRecognizerOptions) {
    const merged = mergeOptions<WheelGestureOptions>(defaults, options);
    // The check needs the merged options, and runs before `super` so that a wrong combination
    // throws before anything is set up.
    checkTargetRules(merged);
    super(merged);
    this.targetIdentifier = merged.targetIdentifier;
    this.shouldAcceptInput = merged.shouldAcceptInput;
  }

  shouldProcess(event: Event): boolean {
    return (
      this.manager !== undefined &&
      this.supportedEventTypes.has(event.type) &&
      this.shouldAcceptInput(event as WheelEvent)
    );
  }

  /**
   * Only the creation of a gesture depends on this. Events for an active gesture are accepted
   * without the required keys.
   */
  isStartingInput(event: WheelEvent): boolean {
    return wantsAction(this.options.wheelActionsToRecognize, event);
  }

  /** There is only one wheel, so its events belong to the current gesture even if modifier keys change. */
  identifyInputEvent(): string {
    // With a constant id there is at most one active gesture, even if `maxSimultaneousGestures` is
    // higher.
    return GestureInputType.wheel;
  }

  gestureFactory(): WheelGesture {
    return new WheelGesture(this, this.options);
  }
}

export class WheelGesture extends Gesture<WheelEvent, WheelGestureEvent, WheelGestureOptions> {
  gestureTarget: unknown;
  activeTimeout: ReturnType<typeof setTimeout> | undefined;

  override init(event: WheelEvent): void {
    const { options } = this;
    // The target must be known first, because `parseInputEvent` copies it into the event and the
    // target rules read it.
    this.gestureTarget = this.identifyGestureTarget(wheelTargetQuery(this.id, event));
    const parsed = { ...this.parseInputEvent(event), phase: GestureEventPhase.start };
    const welcome =
      satisfiesTargetRules(options, this.gestureTarget) &&
      !this.#isBarredByButton(event) &&
      wantsAction(options.wheelActionsToRecognize, event);
    // The recognizer has already stored this gesture under the wheel's id. If it weren't ended
    // here, later wheel events would go to it instead of starting a new one.
    if (!welcome) {
      this.cancel();
      return;
    }
    // Both are set only after parsing, so the first event has a total time and a time step of 0.
    this.initialEvent = parsed;
    this.previousEvent = parsed;
    this.start(parsed);
  }

  override start(event: WheelGestureEvent): void {
    // The start event goes out first, so handlers hear of the wheel gesture before the other
    // gestures end.
    super.start(event);
    for (const recognizer of this.options.cancelAllOnStart) recognizer.cancelActiveGestures();
    for (const recognizer of this.options.completeAllOnStart) recognizer.completeActiveGestures();
    this.scheduleComplete(event);
  }

  processEvent(event: WheelEvent): void {
    this.#stopTimer();
    const parsed = this.parseInputEvent(event);
    // Replaced only after parsing, which still needs the older event: after events at 0 and 74,
    // `deltaTime` is 74.
    this.previousEvent = parsed;
    if (this.#isBarredByButton(event)) {
      // A pressed button ends the gesture with this event's data, and no update is sent before.
      this.complete(parsed);
      return;
    }
    this.emit(parsed);
    this.scheduleComplete(parsed);
  }

  scheduleComplete(event: WheelGestureEvent): void {
    this.#stopTimer();
    // The timeout completes with the last event, so the pause of 75 ms isn't part of the total
    // time. A gesture that isn't started gets no timeout.
    if (this.isStarted) this.activeTimeout = setTimeout(() => this.complete(event), completionDelay);
  }

  override complete(event?: WheelGestureEvent): void {
    // The gesture can also end before the timeout, which must not complete it a second time.
    this.#stopTimer();
    super.complete(event);
  }

  override cancel(event?: WheelGestureEvent): void {
    this.#stopTimer();
    super.cancel(event);
  }

  override destroy(): void {
    this.#stopTimer();
    super.destroy();
  }

  identifyGestureTarget(query: GestureTargetQuery): unknown {
    return this.options.targetIdentifier?.(query);
  }

  /** The modifier keys of the first event decide what the gesture does until it ends. */
  parseInputEvent(event: WheelEvent): WheelGestureEvent {
    const { timeStamp, deltaX, deltaY } = event;
    // While the first event is being parsed there is no `initialEvent`, so its own keys count.
    const { ctrlKey, shiftKey } = this.initialEvent ?? event;
    const allowed = this.options.wheelActionsToRecognize;
    // Zoom takes precedence: with Control and Shift, `all` gives a zoom, but `rotate` gives a
    // rotation because zooming isn't allowed.
    const isScaling = allows(allowed, 'zoom') && ctrlKey;
    const isRotating = allows(allowed, 'rotate') && shiftKey && !isScaling;
    const isTranslating = allows(allowed, 'translate') && !isScaling && !isRotating;
    // Locations are relative to the manager's input target. Without one, the element that received
    // the event is used.
    const origin = originOf(this.recognizer?.manager?.inputTarget ?? event.target);
    return {
      gestureId: this.id,
      gestureTarget: this.gestureTarget,
      name: this.options.gestureName,
      phase: GestureEventPhase.update,
      timeStamp,
      totalTime: this.initialEvent ? timeStamp - this.initialEvent.timeStamp : 0,
      deltaTime: this.previousEvent ? timeStamp - this.previousEvent.timeStamp : 0,
      deltaScale: isScaling ? clamp(1 - deltaY / 100, 0.95, 1.05) : 1,
      deltaRotation: isRotating ? deltaY / 50 : 0,
      deltaTranslation: isTranslating ? { x: -deltaX, y: -deltaY } : { x: 0, y: 0 },
      isScaling,
      isRotating,
      isTranslating,
      ctrlKey: event.ctrlKey,
      altKey: event.altKey,
      metaKey: event.metaKey,
      shiftKey: event.shiftKey,
      button: event.button,
      buttons: event.buttons,
      location: { x: event.clientX - origin.x, y: event.clientY - origin.y },
      movement: { x: event.movementX, y: event.movementY },
    };
  }

  #isBarredByButton(event: WheelEvent): boolean {
    return event.buttons !== 0 && !this.options.allowWheelWhileMouseButtonPressed;
  }

  #stopTimer(): void {
    // Clearing an undefined timeout does nothing, so this can be called in any state.
    clearTimeout(this.activeTimeout);
    this.activeTimeout = undefined;
  }
}

function allows(allowed: WheelAction | 'all', action: WheelAction): boolean {
  return allowed === 'all' || allowed === action;
}

/**
 * Unlike `allows`, this also looks at the keys. With `translate`, an event with Control or Shift
 * is refused rather than treated as a translation.
 */
function wantsAction(allowed: WheelAction | 'all', { ctrlKey, shiftKey }: WheelEvent): boolean {
  if (allowed === 'zoom') return ctrlKey;
  if (allowed === 'rotate') return shiftKey;
  return allowed === 'all' || (!ctrlKey && !shiftKey);
}

/**
 * The point is in client coordinates, without the origin that `location` subtracts. A wheel has no
 * taps and no contact area, so both are 0.
 */
function wheelTargetQuery(gestureId: string, event: WheelEvent): GestureTargetQuery {
  return {
    gestureId,
    tapCount: 0,
    timeStamp: event.timeStamp,
    inputType: GestureInputType.wheel,
    altKey: event.altKey,
    ctrlKey: event.ctrlKey,
    metaKey: event.metaKey,
    shiftKey: event.shiftKey,
    buttons: event.buttons,
    size: 0,
    point: { x: event.clientX, y: event.clientY },
  };
}
