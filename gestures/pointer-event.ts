import type { Point } from '#common';
import type { PointerInput } from './pointer-input.ts';
import { angleBetween, center, difference, distanceBetween, getPrimaryAndSecondaryPoints } from './points.ts';
import { GestureEventPhase } from './vocabulary.ts';

/**
 * The events of pointer and hover recognizers. Times are in milliseconds, positions and distances in CSS pixels, angles
 * in radians. Totals are counted from the gesture's baseline, which is reset whenever a pointer is added or lifted.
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
  /** The latest input of every pressed pointer, in the order in which they were pressed. */
  pointerInput: readonly PointerInput[];
  triggeringInput: PointerInput;
  center: Point;
  spread: number;
  deltaSpread: number;
  angle: number;
  deltaAngle: number;
  scale: number;
  deltaScale: number;
  /**
   * Not normalized: it jumps by almost a full turn when the direction between two pointers crosses the negative x axis.
   */
  rotation: number;
  deltaRotation: number;
  /** In pixels per second. Zero in a gesture's last event. */
  velocity: Point;
  /** Maximum number of pointers that were pressed at the same time so far. */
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

/** Computes a gesture's event from its pointers, its baseline and its previous event. */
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
