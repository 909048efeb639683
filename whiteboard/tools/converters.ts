import {
  GestureEventPhase,
  GestureInputType,
  type GestureTargetQuery,
  PointerButton,
  PointerButtons,
  type PointerGestureEvent,
  type PointerInput,
  type WheelGestureEvent,
} from '#gestures';
import {
  type EngineDrawPoint,
  type EngineGestureEvent,
  EngineGestureState,
  type EnginePointerInput,
  type EngineTapEvent,
  LineInputType,
  PointerInputType,
} from '#platform/engine';
import type { SettingsModule } from '../modules/settings.ts';

/** Converts events of the gesture library for the engine. Changes are relative to the gesture's previous event. */
export function toEngineGestureEvent(
  event: PointerGestureEvent | WheelGestureEvent | GestureTargetQuery,
): EngineGestureEvent {
  if ('triggeringInput' in event) return fromPointer(event);
  if ('isScaling' in event) return fromWheel(event);
  return {
    ...indirect,
    state: { value: EngineGestureState.Possible },
    timestamp: event.timeStamp,
    location: event.point,
  };
}

export function toEngineTapEvent({ phase, timeStamp, center, triggeringInput }: PointerGestureEvent): EngineTapEvent {
  return {
    state: toEngineState(phase),
    timestamp: timeStamp,
    location: center,
    isPrimary: triggeringInput.button === PointerButton.Main,
  };
}

export function toEngineDrawPoint(input: PointerInput): EngineDrawPoint {
  const { timeStamp: timestamp, location, force, altitudeAngle, azimuthUnitVector: normal } = input;
  return { timestamp, location, force, altitudeAngle, normal };
}

/**
 * Converts the input that may begin a gesture. Page events have coordinates of the page, and queries those of their
 * surface.
 */
export function toEnginePointerInput(source: PointerEvent | GestureTargetQuery): EnginePointerInput {
  const isQuery = 'inputType' in source;
  const type = isQuery ? source.inputType : source.pointerType;
  const value = pointerInputTypes[type];
  return {
    point: isQuery ? source.point : { x: source.clientX, y: source.clientY },
    timestamp: source.timeStamp,
    ...(value !== undefined && { pointerInputType: { value } }),
    isEraser: isPenEraser(type, source.buttons),
    isPalm: false,
  };
}

export function toLineInputType({ pointerType, buttons, isStylus, isMouse }: PointerInput): LineInputType {
  if (isPenEraser(pointerType, buttons)) return LineInputType.Eraser;
  if (isStylus) return LineInputType.Stylus;
  return isMouse ? LineInputType.Mouse : LineInputType.Touch;
}

/**
 * Returns whether an event may do anything but draw. Pen erasers may not; nor may pens while the user prefers to draw
 * with them.
 */
export function createToolGestureGuard(
  settings: Pick<SettingsModule, 'prefersStylusDrawing'>,
): (event: PointerEvent) => boolean {
  return ({ pointerType, buttons }) =>
    !isPenEraser(pointerType, buttons) && !(pointerType === GestureInputType.pen && settings.prefersStylusDrawing);
}

const pointerInputTypes: Readonly<Record<string, PointerInputType>> = {
  mouse: PointerInputType.Mouse,
  pen: PointerInputType.Stylus,
  touch: PointerInputType.Touch,
};

const indirect = {
  translation: { x: 0, y: 0 },
  scale: 1,
  rotation: 0,
  velocity: { x: 0, y: 0 },
  numberOfTouches: 0,
  isIndirect: true,
  isStylus: false,
  isScroll: false,
};

function fromPointer(event: PointerGestureEvent): EngineGestureEvent {
  return {
    state: toEngineState(event.phase),
    timestamp: event.timeStamp,
    location: event.center,
    translation: event.deltaTranslation,
    scale: event.deltaScale,
    rotation: event.deltaRotation,
    velocity: event.velocity,
    numberOfTouches: event.pointersDown,
    isIndirect: event.triggeringInput.isMouse,
    isStylus: event.triggeringInput.isStylus,
    isScroll: false,
  };
}

function fromWheel(event: WheelGestureEvent): EngineGestureEvent {
  return {
    ...indirect,
    state: toEngineState(event.phase),
    timestamp: event.timeStamp,
    location: event.location,
    translation: event.deltaTranslation,
    scale: event.deltaScale,
    rotation: event.deltaRotation,
    isScroll: event.isTranslating,
  };
}

const states: Readonly<Record<GestureEventPhase, EngineGestureState>> = {
  [GestureEventPhase.start]: EngineGestureState.Began,
  [GestureEventPhase.update]: EngineGestureState.Changed,
  [GestureEventPhase.complete]: EngineGestureState.Ended,
  [GestureEventPhase.cancel]: EngineGestureState.Cancelled,
};

function toEngineState(phase: GestureEventPhase): { value: EngineGestureState } {
  const value = states[phase];
  if (value === undefined) throw new Error(`Unknown gesture event phase: ${phase}`);
  return { value };
}

/** The eraser end of a pen reports only this button. */
function isPenEraser(pointerType: string, buttons: number): boolean {
  return pointerType === GestureInputType.pen && buttons === PointerButtons.Eraser;
}
