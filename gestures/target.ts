import type { Point } from '#common';
import type { PointerInput } from './pointer-input.ts';
import type { GestureInputType } from './vocabulary.ts';

/** What a `targetIdentifier` gets to find the target below an input. */
export interface GestureTargetQuery {
  gestureId: string;
  /** The gesture's current target. */
  gestureTarget?: unknown;
  /** Number of taps so far. An identifier can keep the first tap's target for the later ones. */
  tapCount: number;
  timeStamp: number;
  inputType: GestureInputType;
  altKey: boolean;
  ctrlKey: boolean;
  metaKey: boolean;
  shiftKey: boolean;
  buttons: number;
  /** The width of the contact area times its height. */
  size: number;
  /** Relative to the surface, or for a wheel to the page. */
  point: Point;
}

export interface TargetRules {
  requireIdentifiedTargetToStart: boolean;
  requireAbsentTargetToStart: boolean;
}

/** Any value except null and undefined is a target, including 0 and an empty text. */
function isTarget(value: unknown): boolean {
  return value !== undefined && value !== null;
}

export function satisfiesTargetRules(rules: TargetRules, target: unknown): boolean {
  return isTarget(target) ? !rules.requireAbsentTargetToStart : !rules.requireIdentifiedTargetToStart;
}

/** Throws if a recognizer requires a target but has no `targetIdentifier`. */
export function checkTargetRules(options: Partial<TargetRules> & { targetIdentifier?: unknown }): void {
  if (options.requireIdentifiedTargetToStart && !options.targetIdentifier) {
    throw new Error('targetIdentifier must be provided when requirePresentGestureTarget=true');
  }
}

export function pointerTargetQuery(
  gesture: { id: string; gestureTarget: unknown; tapCount: number },
  input: PointerInput,
): GestureTargetQuery {
  return {
    gestureId: gesture.id,
    gestureTarget: gesture.gestureTarget,
    tapCount: gesture.tapCount,
    timeStamp: input.timeStamp,
    inputType: input.pointerType as GestureInputType,
    altKey: input.altKey,
    ctrlKey: input.ctrlKey,
    metaKey: input.metaKey,
    shiftKey: input.shiftKey,
    buttons: input.buttons,
    size: input.pointerSize,
    point: input.location,
  };
}
