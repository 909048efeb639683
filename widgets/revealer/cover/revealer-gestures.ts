/*
 * Turns mouse, touch, pen, wheel and keyboard input into calls of four callbacks, and holds the
 * key tables for this. The mouse has its own tap and drag recognisers beside those for touch and
 * pen, but both pairs end in the same tap and drag callbacks. The keyboard recogniser listens to
 * the chords of both tables.
 */
import {
  DragGestureRecognizer,
  type HotkeyChord,
  type InputProcessor,
  type KeyboardGestureEvent,
  KeyboardGestureRecognizer,
  KeyName,
  type PointerGestureEvent,
  TapGestureRecognizer,
  type WheelGestureEvent,
  WheelGestureRecognizer,
} from '#gestures';
import type { CoverArrow } from './revealer-interaction.ts';

export const leavingHotkeys: readonly HotkeyChord[] = [[KeyName.Escape], [KeyName.Backspace]];
/**
 * A Map compares array keys by identity, so a lookup needs the very chord object stored here; a
 * newly built [KeyName.ArrowUp] finds nothing.
 */
export const arrowHotkeys: ReadonlyMap<HotkeyChord, CoverArrow> = new Map<HotkeyChord, CoverArrow>([
  [[KeyName.ArrowUp], 'up'],
  [[KeyName.ArrowDown], 'down'],
  [[KeyName.ArrowLeft], 'left'],
  [[KeyName.ArrowRight], 'right'],
]);

interface RevealerGestureHandlers {
  tap: (event: PointerGestureEvent) => void;
  drag: (event: PointerGestureEvent) => void;
  wheel: (event: WheelGestureEvent) => void;
  keyboard: (event: KeyboardGestureEvent) => void;
}

/** The gesture recognisers of a cover. Earlier ones get input first. */
export function createRevealerRecognizers(on: RevealerGestureHandlers): readonly InputProcessor[] {
  const touchAndPen = ['touch', 'pen'] as const;
  // Both taps have to be created before the drags, which refer to them in captureOnStart.
  const mouseTap = new TapGestureRecognizer({
    gestureName: 'revealer-mouse-tap',
    supportedInputTypes: ['mouse'],
    maxSimultaneousGestures: 1,
    handler: on.tap,
  });
  const touchTap = new TapGestureRecognizer({
    gestureName: 'revealer-touch-tap',
    supportedInputTypes: touchAndPen,
    maxSimultaneousGestures: 1,
    handler: on.tap,
  });
  const mouseDrag = new DragGestureRecognizer({
    gestureName: 'revealer-mouse-drag',
    supportedInputTypes: ['mouse'],
    minDistancePending: 2,
    captureOnStart: [mouseTap],
    handler: on.drag,
  });
  const touchDrag = new DragGestureRecognizer({
    gestureName: 'revealer-touch-drag',
    supportedInputTypes: touchAndPen,
    minDistancePending: 5,
    maxSimultaneousGestures: 1,
    maxPointersWhileActive: 1,
    captureOnStart: [touchTap],
    handler: on.drag,
  });
  const wheel = new WheelGestureRecognizer({
    gestureName: 'revealer-wheel',
    completeAllOnStart: [touchDrag],
    handler: on.wheel,
  });
  const keyboard = new KeyboardGestureRecognizer({
    hotkeys: [...leavingHotkeys, ...arrowHotkeys.keys()],
    handler: on.keyboard,
  });
  // The order differs from that of creation: the mouse drag precedes its tap, while the touch tap
  // precedes its drag.
  return [mouseDrag, mouseTap, touchTap, touchDrag, wheel, keyboard];
}
