/*
 * Sets up how a spotlight recognises input. The key chords and arrow directions are shared tables,
 * and the factory connects each recogniser to one of the handlers it is given. Hovering and
 * dragging with a mouse or pen share a handler, so they end up as the same kind of movement. Some
 * recognisers name others in their options, and those have to be created before them.
 */
import type { Point } from '#common';
import {
  DoubleTapGestureRecognizer,
  DragGestureRecognizer,
  type GestureTargetQuery,
  type HotkeyChord,
  HoverGestureRecognizer,
  type InputProcessor,
  type KeyboardGestureEvent,
  KeyboardGestureRecognizer,
  KeyName,
  PinchGestureRecognizer,
  type PointerGestureEvent,
  TapGestureRecognizer,
  TwoFingerTapGestureRecognizer,
  type WheelGestureEvent,
  WheelGestureRecognizer,
} from '#gestures';

/**
 * These arrays serve as map keys here and in the controller, so they must be passed on without
 * copying them.
 */
export const spotlightHotkeys = {
  escape: [KeyName.Escape],
  space: [KeyName.Space],
  increaseSize: [KeyName.Equal],
  increaseSizeShifted: [KeyName.Plus],
  increaseSizeNumpad: [KeyName.NumAdd],
  decreaseSize: [KeyName.Minus],
  decreaseSizeNumpad: [KeyName.NumSubtract],
  arrowUp: [KeyName.ArrowUp],
  arrowDown: [KeyName.ArrowDown],
  arrowLeft: [KeyName.ArrowLeft],
  arrowRight: [KeyName.ArrowRight],
} satisfies Record<string, HotkeyChord>;

/** The direction of each arrow key. */
export const arrowSteps: ReadonlyMap<HotkeyChord, Point> = new Map<HotkeyChord, Point>([
  [spotlightHotkeys.arrowUp, { x: 0, y: -1 }],
  [spotlightHotkeys.arrowDown, { x: 0, y: 1 }],
  [spotlightHotkeys.arrowLeft, { x: -1, y: 0 }],
  [spotlightHotkeys.arrowRight, { x: 1, y: 0 }],
]);

export interface SpotlightGestureHandlers {
  pointerMove: (event: PointerGestureEvent) => void;
  mouseTap: (event: PointerGestureEvent) => void;
  touchTap: (event: PointerGestureEvent) => void;
  doubleTap: (event: PointerGestureEvent) => void;
  twoFingerTap: (event: PointerGestureEvent) => void;
  /**
   * Also gets the movements of a single finger, so the handler has to tell those from a pinch.
   */
  touchTransform: (event: PointerGestureEvent) => void;
  wheel: (event: WheelGestureEvent) => void;
  keyboard: (event: KeyboardGestureEvent) => void;
  /** Returns what is below the pointer: the spot or nothing. */
  identifyTarget: (query: GestureTargetQuery) => 'spotlight' | undefined;
}

/**
 * The gesture recognisers of a spotlight. Earlier ones get input first. `hover` is separate, because it is optional.
 */
export function createSpotlightRecognizers(on: SpotlightGestureHandlers): {
  hover: InputProcessor;
  others: readonly InputProcessor[];
} {
  const hover = new HoverGestureRecognizer({ supportedEventTypes: ['pointermove'], handler: on.pointerMove });
  const mouseTap = new TapGestureRecognizer({
    gestureName: 'spotlight-mouse-tap',
    supportedInputTypes: ['mouse'],
    maxSimultaneousGestures: 1,
    handler: on.mouseTap,
  });
  const touchTap = new TapGestureRecognizer({
    gestureName: 'spotlight-touch-tap',
    supportedInputTypes: ['touch', 'pen'],
    maxSimultaneousGestures: 1,
    handler: on.touchTap,
  });
  // Captures hovering and the tap when it starts, so that a drag doesn't count as a click too.
  const mouseDrag = new DragGestureRecognizer({
    gestureName: 'spotlight-mouse-drag',
    supportedInputTypes: ['mouse'],
    minDistancePending: 2,
    captureOnStart: [hover, mouseTap],
    handler: on.pointerMove,
  });
  // Pen taps belong to touchTap, so that one is captured here instead of mouseTap.
  const penDrag = new DragGestureRecognizer({
    gestureName: 'spotlight-pen-drag',
    supportedInputTypes: ['pen'],
    minDistancePending: 5,
    maxSimultaneousGestures: 1,
    maxPointersWhileActive: 1,
    captureOnStart: [hover, touchTap],
    handler: on.pointerMove,
  });
  const closeTap = new DoubleTapGestureRecognizer({ gestureName: 'spotlight-close-tap', handler: on.doubleTap });
  const shapeToggle = new TwoFingerTapGestureRecognizer({
    gestureName: 'spotlight-shape-toggle',
    targetIdentifier: on.identifyTarget,
    requireAbsentTargetToStart: true,
    handler: on.twoFingerTap,
  });
  // Starts with one pointer, which makes it the recogniser for dragging with a finger as well as
  // for pinching.
  const touchTransform = new PinchGestureRecognizer({
    gestureName: 'spotlight-touch-transform',
    minPointersToStart: 1,
    scaleCombinedThresholdPending: 0.01,
    captureOnStart: [hover, touchTap],
    handler: on.touchTransform,
  });
  const wheel = new WheelGestureRecognizer({
    gestureName: 'spotlight-wheel',
    completeAllOnStart: [penDrag, touchTransform],
    handler: on.wheel,
  });
  const keyboard = new KeyboardGestureRecognizer({
    hotkeys: Object.values(spotlightHotkeys),
    // Leaves shortcuts such as Ctrl with minus to the browser. Shift is allowed, and events other
    // than keydown pass with any modifier, so the release of an arrow key still arrives if Ctrl
    // was pressed in the meantime.
    shouldAcceptInput: ({ type, ctrlKey, altKey, metaKey }) => type !== 'keydown' || !(ctrlKey || altKey || metaKey),
    handler: on.keyboard,
  });
  // The drags and the pinch refer to hover in captureOnStart even while it isn't registered.
  return {
    hover,
    others: [mouseDrag, mouseTap, touchTap, penDrag, closeTap, shapeToggle, touchTransform, wheel, keyboard],
  };
}
