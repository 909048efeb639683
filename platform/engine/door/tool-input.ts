import type { Point } from '#common';
import type { EngineGestureState, KeyModifiers, LineInputType, PointerInputType } from '../vocabulary.ts';
import type { Enumeration } from './handle.ts';

/** What the script halves of the tools tell the engine. Places are in style pixels from the canvas's corner. */

export interface EngineGestureEvent {
  state: Enumeration<EngineGestureState>;
  timestamp: number;
  location: Point;
  /** These three since the previous event. */
  translation: Point;
  scale: number;
  rotation: number;
  /** Pixels a second. */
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
  /** Which way the pen leans. */
  normal?: Point;
}

/** An input that asks to begin something. Its place counts from the corner of the page, not of the canvas. */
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

/** A key as the page tells it, with the modifiers held. */
export interface KeyboardShortcut {
  keys: string;
  modifiers: Enumeration<KeyModifiers>;
}

/** Where a selection begins and how long it is, in UTF-16 code units. */
export interface TextSelection {
  loc: number;
  len: number;
}
