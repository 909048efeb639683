import type { Point } from '#common';
import { GestureInputType, PointerButton } from './vocabulary.ts';

/** A pointer event in the form that all recognizers use. */
export interface PointerInput {
  /** The original event, which never changes. */
  readonly rawEvent: PointerEvent;
  readonly eventType: string;
  readonly pointerId: number;
  readonly pointerType: string;
  /** The width of the contact area times its height. */
  readonly pointerSize: number;
  readonly isTrusted: boolean;
  readonly isPrimary: boolean;
  readonly isStylus: boolean;
  readonly isTouch: boolean;
  readonly isMouse: boolean;
  /** The mouse button that has changed (-1 for a move). Always `Main` for touch and pen. */
  readonly button: number;
  readonly buttons: number;
  readonly ctrlKey: boolean;
  readonly altKey: boolean;
  readonly metaKey: boolean;
  readonly shiftKey: boolean;
  /** Relative to the surface's top left corner. */
  readonly location: Point;
  readonly movement: Point;
  readonly timeStamp: number;
  /** A pen's pressure, from -1 to 1. */
  readonly force?: number;
  readonly altitudeAngle?: number;
  readonly azimuthAngle?: number;
  readonly azimuthUnitVector?: Point;
  readonly predictedInput?: readonly PointerInput[];
  readonly coalescedInput?: readonly PointerInput[];
}

/** Properties that are expensive to read, so they are read only on request. */
export interface PointerInputExtras {
  includeStylusProperties?: boolean;
  includePredictedInput?: boolean;
  includeCoalescedInput?: boolean;
}

/**
 * Reads a pointer event. Positions are relative to `surface`, by default the event's target. Recognizers pass their
 * manager's element, so that a press on one of its children and the later moves have the same origin.
 */
export function parsePointerInput(
  event: PointerEvent,
  extras: PointerInputExtras = {},
  surface: EventTarget | null = event.target,
): PointerInput {
  const reading = readOnce(event, surface);
  const { origin, input } = reading;
  const { includeStylusProperties, includePredictedInput, includeCoalescedInput } = extras;
  if (!includeStylusProperties && !includePredictedInput && !includeCoalescedInput) return input;
  const read = (others: PointerEvent[] = []) => others.map((other) => readPlain(other, origin));
  if (includePredictedInput) reading.predictedInput ??= read(event.getPredictedEvents?.());
  if (includeCoalescedInput) reading.coalescedInput ??= read(event.getCoalescedEvents?.());
  return {
    ...input,
    ...(includeStylusProperties && input.isStylus && readStylus(event)),
    ...(includePredictedInput && { predictedInput: reading.predictedInput }),
    ...(includeCoalescedInput && { coalescedInput: reading.coalescedInput }),
  };
}

/** Returns the surface's top left corner on the page, or that of the page if the surface isn't an element. */
export function originOf(surface: EventTarget | null): Point {
  if (!(surface instanceof Element)) return { x: 0, y: 0 };
  const { left, top } = surface.getBoundingClientRect();
  return { x: left, y: top };
}

/** Converts a pen's tilt (degrees) to altitude and azimuth (radians), as the Pointer Events standard defines it. */
export function tiltToAltitudeAzimuth(tiltX = 0, tiltY = 0): { altitudeAngle: number; azimuthAngle: number } {
  if (tiltX === 0 && tiltY === 0) return { altitudeAngle: Math.PI / 2, azimuthAngle: 0 };
  if (tiltX === 0 || tiltY === 0) {
    return {
      altitudeAngle: Math.PI / 2 - radians(Math.abs(tiltX + tiltY)),
      azimuthAngle: (Math.sign(tiltY) * Math.PI) / 2 + (tiltX < 0 ? Math.PI : 0),
    };
  }
  const x = Math.tan(radians(Math.abs(tiltX)));
  const y = Math.tan(radians(Math.abs(tiltY)));
  const slope = Math.atan(y / x);
  const azimuthAngle = tiltX > 0 ? (tiltY > 0 ? slope : -slope) : tiltY > 0 ? Math.PI - slope : Math.PI + slope;
  return { altitudeAngle: Math.atan(1 / Math.hypot(x, y)), azimuthAngle };
}

interface Reading {
  surface: EventTarget | null;
  origin: Point;
  input: PointerInput;
  predictedInput?: readonly PointerInput[];
  coalescedInput?: readonly PointerInput[];
}

/** Cached, because a dozen recognizers read the same event, and measuring the surface each time would be slow. */
const readings = new WeakMap<PointerEvent, Reading>();

function readOnce(event: PointerEvent, surface: EventTarget | null): Reading {
  const known = readings.get(event);
  if (known && known.surface === surface) return known;
  const origin = originOf(surface);
  const reading: Reading = { surface, origin, input: readPlain(event, origin) };
  readings.set(event, reading);
  return reading;
}

function readPlain(event: PointerEvent, origin: Point): PointerInput {
  const { pointerType } = event;
  const isMouse = pointerType === GestureInputType.mouse;
  return {
    rawEvent: event,
    eventType: event.type,
    pointerId: event.pointerId,
    pointerType,
    pointerSize: event.width * event.height,
    isTrusted: event.isTrusted,
    isPrimary: event.isPrimary,
    isStylus: pointerType === GestureInputType.pen,
    isTouch: pointerType === GestureInputType.touch,
    isMouse,
    button: isMouse ? event.button : PointerButton.Main,
    buttons: event.buttons,
    ctrlKey: event.ctrlKey,
    altKey: event.altKey,
    metaKey: event.metaKey,
    shiftKey: event.shiftKey,
    location: { x: event.clientX - origin.x, y: event.clientY - origin.y },
    movement: { x: event.movementX, y: event.movementY },
    timeStamp: event.timeStamp,
  };
}

function readStylus(event: PointerEvent): Partial<PointerInput> {
  const orientation = orientationOf(event);
  if (!orientation) return {};
  const { azimuthAngle } = orientation;
  return {
    ...orientation,
    azimuthUnitVector: { x: Math.cos(azimuthAngle), y: Math.sin(azimuthAngle) },
    ...(typeof event.pressure === 'number' && { force: 2 * event.pressure - 1 }),
  };
}

function orientationOf(event: Partial<PointerEvent>): { altitudeAngle: number; azimuthAngle: number } | undefined {
  const { altitudeAngle, azimuthAngle, tiltX, tiltY } = event;
  if (altitudeAngle !== undefined && azimuthAngle !== undefined) return { altitudeAngle, azimuthAngle };
  return tiltX !== undefined && tiltY !== undefined ? tiltToAltitudeAzimuth(tiltX, tiltY) : undefined;
}

function radians(degrees: number): number {
  return (degrees * Math.PI) / 180;
}
