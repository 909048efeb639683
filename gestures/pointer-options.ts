import type { PointerGestureEvent } from './pointer-event.ts';
import type { PointerInputExtras } from './pointer-input.ts';
import type { PointerGestureRecognizer } from './pointer-recognizer.ts';
import type { OptionsOf, RecognizerOptions } from './recognizer.ts';
import type { GestureTargetQuery } from './target.ts';
import type { GestureInputType, PointerButton } from './vocabulary.ts';

/**
 * The criteria and limits of a pointer gesture. Those with `Pending` apply until it starts, those with `Active`
 * afterwards. Distances are in pixels from the baseline, times in milliseconds.
 */
export interface PointerGestureOptions extends RecognizerOptions<PointerGestureEvent>, Required<PointerInputExtras> {
  supportedInputTypes: readonly GestureInputType[];
  /** Returns the target below a pointer: any value except null and undefined, which mean that there is none. */
  targetIdentifier?: (query: GestureTargetQuery) => unknown;
  /** Called for every event. If it returns false the event is ignored, even if it is a release. */
  shouldAcceptInput: (event: PointerEvent) => boolean;
  /** Called only for a press that would start a new gesture. */
  shouldCreateGesture: (event: PointerEvent) => boolean;
  /** Starts only on a target. Further pointers must be on the same one. */
  requireIdentifiedTargetToStart: boolean;
  /** Starts only outside all targets. Further pointers must be outside, too. */
  requireAbsentTargetToStart: boolean;
  requiredButtonToStart?: PointerButton;

  /** When the gesture starts, and for each further pointer, takes its pointers from all other recognizers. */
  captureEverywhereOnStart: boolean;
  /** The same, but only for these recognizers. */
  captureOnStart: readonly PointerGestureRecognizer[];
  /** When the gesture completes, these recognizers lose the pointers that are still pressed. */
  captureOnComplete: readonly PointerGestureRecognizer[];

  maxTimeBetweenInitialInputs: number;
  maxDistanceBetweenInitialInputs: number;
  minPointerSize: number;
  maxPointerSize: number;

  minDistancePending: number;
  minTimePending: number;
  minRotationPending: number;
  minScalePending: number;
  /** Reaching one of the three combined thresholds is enough. */
  distanceCombinedThresholdPending: number;
  rotationCombinedThresholdPending: number;
  scaleCombinedThresholdPending: number;
  maxDistancePending: number;
  maxTimePending: number;
  maxDistanceActive: number;
  maxTimeActive: number;

  minPointersToStart: number;
  minPointersWhileActive: number;
  maxPointersWhileActive: number;

  minTapsToComplete: number;
  maxTapsToWaitFor: number;
  /** How long a gesture waits for another press after all its pointers were lifted. */
  tapWaitTime: number;
  /** A press of this length or longer doesn't count as a tap. */
  tapMaxPressTime: number;
}

export type PointerRecognizerOptions = OptionsOf<PointerGestureOptions>;
export type PointerPreset = Partial<Omit<PointerGestureOptions, 'handler'>>;

const always = () => true;

export const pointerDefaults: Omit<PointerGestureOptions, 'handler'> = {
  gestureName: 'pointer',
  supportedInputTypes: ['touch', 'mouse', 'pen'],
  supportedEventTypes: ['pointerdown', 'pointerup', 'pointermove', 'pointercancel'],
  maxSimultaneousGestures: Number.POSITIVE_INFINITY,
  shouldAcceptInput: always,
  shouldCreateGesture: always,
  requireIdentifiedTargetToStart: false,
  requireAbsentTargetToStart: false,
  includeStylusProperties: false,
  includePredictedInput: false,
  includeCoalescedInput: false,
  captureEverywhereOnStart: false,
  captureOnStart: [],
  captureOnComplete: [],
  maxTimeBetweenInitialInputs: Number.POSITIVE_INFINITY,
  maxDistanceBetweenInitialInputs: Number.POSITIVE_INFINITY,
  minPointerSize: Number.NEGATIVE_INFINITY,
  maxPointerSize: Number.POSITIVE_INFINITY,
  minDistancePending: Number.NEGATIVE_INFINITY,
  minTimePending: Number.NEGATIVE_INFINITY,
  minRotationPending: Number.NEGATIVE_INFINITY,
  minScalePending: Number.NEGATIVE_INFINITY,
  distanceCombinedThresholdPending: Number.NEGATIVE_INFINITY,
  rotationCombinedThresholdPending: Number.NEGATIVE_INFINITY,
  scaleCombinedThresholdPending: Number.NEGATIVE_INFINITY,
  maxDistancePending: Number.POSITIVE_INFINITY,
  maxTimePending: Number.POSITIVE_INFINITY,
  maxDistanceActive: Number.POSITIVE_INFINITY,
  maxTimeActive: Number.POSITIVE_INFINITY,
  minPointersToStart: 1,
  minPointersWhileActive: 1,
  maxPointersWhileActive: 1,
  minTapsToComplete: 1,
  maxTapsToWaitFor: 1,
  tapWaitTime: 300,
  tapMaxPressTime: 250,
};

const pressesAndLifts = ['pointerdown', 'pointerup', 'pointercancel'];

const tap: PointerPreset = {
  gestureName: 'tap',
  supportedEventTypes: pressesAndLifts,
  maxSimultaneousGestures: 5,
  maxDistanceBetweenInitialInputs: 150,
  maxDistanceActive: 8,
  maxTimeActive: 250,
};

const doubleTap: PointerPreset = {
  ...tap,
  gestureName: 'double-tap',
  maxDistanceActive: 10,
  minPointersWhileActive: 0,
  minTapsToComplete: 2,
  maxTapsToWaitFor: 2,
};

/** The default options of each kind of gesture. */
export const pointerPresets = {
  drag: { gestureName: 'drag', maxSimultaneousGestures: 20, minDistancePending: 5 },
  draw: {
    gestureName: 'draw',
    maxSimultaneousGestures: 20,
    includePredictedInput: true,
    includeCoalescedInput: true,
    includeStylusProperties: true,
  },
  pinch: {
    gestureName: 'pinch',
    supportedInputTypes: ['touch'],
    scaleCombinedThresholdPending: 0.1,
    rotationCombinedThresholdPending: 0.1,
    distanceCombinedThresholdPending: 5,
    minPointersToStart: 2,
    minPointersWhileActive: 1,
    maxPointersWhileActive: 2,
  },
  press: { gestureName: 'press', maxSimultaneousGestures: 5, maxDistancePending: 20, minTimePending: 500 },
  tap,
  doubleTap,
  tripleTap: { ...doubleTap, gestureName: 'triple-tap', minTapsToComplete: 3, maxTapsToWaitFor: 3 },
  twoFingerTap: { ...tap, supportedInputTypes: ['touch'], minPointersToStart: 2, maxPointersWhileActive: 2 },
  hover: {
    gestureName: 'hover',
    supportedInputTypes: ['mouse'],
    maxSimultaneousGestures: 1,
    supportedEventTypes: [
      'pointerenter',
      'pointerleave',
      'pointerup',
      'pointerdown',
      'pointermove',
      'pointercancel',
      'keydown',
      'keyup',
    ],
  },
} satisfies Record<string, PointerPreset>;
