import type { Point } from '#common';
import type { EngineGestureState, KeyModifiers, LineInputType, PointerInputType } from '../vocabulary.ts';
import type { Enumeration } from './handle.ts';

/** A gesture, as scripts report it to the engine's tools. Positions are in style pixels from the canvas's corner. */

export interface EngineGestureEvent {
  state: Enumeration<EngineGestureState>;
  timestamp: number;
  location: Point;
  /** This and the next two are relative to the previous event. */
  translation: Point;
  scale: number;
  rotation: number;
  /** Pixels per second. */
  velocity: Point;
  numberOfTouches: number;
  isIndirect: boolean;
  isStylus: boolean;
  isScroll: boolean;
}

export interface EngineTapEvent {
  state: Enumeration<EngineGestureState>;
  timestamp: number;
  location: Point;
  isPrimary: boolean;
}

/** One sample of a stroke. */
export interface EngineDrawPoint {
  timestamp: number;
  location: Point;
  /** A pen's pressure, from -1 to 1. */
  force?: number;
  altitudeAngle?: number;
  /** Direction in which the pen is tilted. */
  normal?: Point;
}

/** An input that may start a gesture. Its position counts from the corner of the page, not of the canvas. */
export interface EnginePointerInput {
  point: Point;
  timestamp: number;
  pointerInputType?: Enumeration<PointerInputType>;
  isEraser: boolean;
  isPalm: boolean;
}

export interface StartLineData {
  inputType: Enumeration<LineInputType>;
}

/** A key as the page reports it, with the modifiers held. */
export interface KeyboardShortcut {
  keys: string;
  modifiers: Enumeration<KeyModifiers>;
}

/** Start and length of a selection, in UTF-16 code units. */
export interface TextSelection {
  loc: number;
  len: number;
}
