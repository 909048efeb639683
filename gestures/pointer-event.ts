import type { Point } from '#common';
import type { PointerInput } from './pointer-input.ts';
import { angleBetween, center, difference, distanceBetween, getPrimaryAndSecondaryPoints } from './points.ts';
import { GestureEventPhase } from './vocabulary.ts';

/**
 * What pointer and hover recognizers emit. Times are in milliseconds, places and distances in layout pixels, angles in
 * radians. Totals count from the gesture's baseline, which is made anew whenever a pointer joins or leaves.
 */
export interface PointerGestureEvent {
  name: string;
  phase: GestureEventPhase;
  timeStamp: number;
  /** Whether this is the gesture's last event. */
  final: boolean;
  gestureId: string;
  gestureTarget?: unknown;
  totalTime: number;
  deltaTime: number;
  totalDistance: number;
  deltaDistance: number;
  translation: Point;
  deltaTranslation: Point;
  /** The latest input of every pointer that is down, in the order in which they went down. */
  pointerInput: readonly PointerInput[];
  triggeringInput: PointerInput;
  center: Point;
  spread: number;
  deltaSpread: number;
  angle: number;
  deltaAngle: number;
  scale: number;
  deltaScale: number;
  /** Not wrapped: it jumps by almost a whole turn where the direction between two pointers crosses the negative x axis. */
  rotation: number;
  deltaRotation: number;
  /** Pixels a second; none on a gesture's last event. */
  velocity: Point;
  /** The most pointers that were down at once so far. */
  pointersDown: number;
  tapCount: number;
  pressCount: number;
}

export interface GestureMoment {
  gestureId: string;
  gestureTarget?: unknown;
  name: string;
  phase: GestureEventPhase;
  pointerInput: readonly PointerInput[];
  triggeringInput: PointerInput;
  baseline?: PointerGestureEvent;
  previous?: PointerGestureEvent;
  pointersDown?: number;
  tapCount?: number;
  pressCount?: number;
}

/** Works out a gesture's event from its pointers, against its baseline and its previous event. */
export function computeGestureEvent(moment: GestureMoment): PointerGestureEvent {
  const { phase, pointerInput, triggeringInput, baseline, previous } = moment;
  const { primary, secondary } = getPrimaryAndSecondaryPoints(pointerInput.map((input) => input.location));
  const middle = center([primary, secondary ?? primary]);
  const spread = distanceBetween(primary, secondary);
  const angle = angleBetween(primary, secondary);
  const scale = ratio(spread, baseline?.spread);
  const rotation = change(angle, baseline?.angle);
  const { timeStamp } = triggeringInput;
  const totalTime = change(timeStamp, baseline?.timeStamp);
  const deltaTime = change(timeStamp, previous?.timeStamp);
  const deltaTranslation = difference(middle, previous?.center);
  const final = phase === GestureEventPhase.complete || phase === GestureEventPhase.cancel;
  const moving = !final && totalTime > 0 && deltaTime > 0;
  return {
    name: moment.name,
    phase,
    timeStamp,
    final,
    gestureId: moment.gestureId,
    gestureTarget: moment.gestureTarget,
    totalTime,
    deltaTime,
    totalDistance: distanceBetween(middle, baseline?.center),
    deltaDistance: distanceBetween(middle, previous?.center),
    translation: difference(middle, baseline?.center),
    deltaTranslation,
    pointerInput,
    triggeringInput,
    center: middle,
    spread,
    deltaSpread: change(spread, previous?.spread),
    angle,
    deltaAngle: change(angle, previous?.angle),
    scale,
    deltaScale: ratio(scale, previous?.scale),
    rotation,
    deltaRotation: change(rotation, previous?.rotation),
    velocity: moving
      ? { x: (deltaTranslation.x / deltaTime) * 1000, y: (deltaTranslation.y / deltaTime) * 1000 }
      : { x: 0, y: 0 },
    pointersDown: moment.pointersDown ?? 0,
    tapCount: moment.tapCount ?? 0,
    pressCount: moment.pressCount ?? 0,
  };
}

function change(value: number, from: number | undefined): number {
  return from === undefined ? 0 : value - from;
}

function ratio(value: number, to: number | undefined): number {
  return to ? value / to : 1;
}
