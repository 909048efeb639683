import type { Point } from '#common';
import type { PointerInput } from './pointer-input.ts';
import type { GestureInputType } from './vocabulary.ts';

/** The question that a `targetIdentifier` answers: what lies under this input? */
export interface GestureTargetQuery {
  gestureId: string;
  /** What the gesture holds so far. */
  gestureTarget?: unknown;
  /** Taps counted so far: an identifier may keep the first tap's target for the later ones. */
  tapCount: number;
  timeStamp: number;
  inputType: GestureInputType;
  altKey: boolean;
  ctrlKey: boolean;
  metaKey: boolean;
  shiftKey: boolean;
  buttons: number;
  /** The contact's width times its height. */
  size: number;
  /** Relative to the surface; a wheel's is relative to the page. */
  point: Point;
}

export interface TargetRules {
  requireIdentifiedTargetToStart: boolean;
  requireAbsentTargetToStart: boolean;
}

/** Any value is a target, 0 and the empty text too. */
export function isTarget(value: unknown): boolean {
  return value !== undefined && value !== null;
}

export function satisfiesTargetRules(rules: TargetRules, target: unknown): boolean {
  return isTarget(target) ? !rules.requireAbsentTargetToStart : !rules.requireIdentifiedTargetToStart;
}

/** Fails when a recognizer must find a target and has no way to. */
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
