/** A page for trying out every gesture. Start it with `npx vite gestures/demo`. */
import {
  DragGestureRecognizer,
  DrawGestureRecognizer,
  GestureEventPhase,
  GestureManager,
  HoverGestureRecognizer,
  KeyboardGestureRecognizer,
  PinchGestureRecognizer,
  PointerButton,
  type PointerGestureEvent,
  PressGestureRecognizer,
  TripleTapGestureRecognizer,
  TwoFingerTapGestureRecognizer,
  WheelGestureRecognizer,
} from '../index.ts';
import { Board } from './board.ts';
import { Journal } from './journal.ts';

/**
 * The page must contain this element, and within it the card and the canvas that Board looks up.
 */
const stage = document.querySelector<HTMLElement>('#stage')!;
const board = new Board(stage);
const journal = new Journal();
/**
 * Can be passed on without the board because it is an arrow function, which keeps its `this`.
 */
const targetIdentifier = board.identify;

/**
 * One tap is enough to complete, so this recognizer reports single, double and triple taps, and
 * the name is chosen from the count.
 */
const taps = new TripleTapGestureRecognizer({
  minTapsToComplete: 1,
  maxSimultaneousGestures: 1,
  handler: (event) => {
    journal.tell(nameOfTaps(event), device(event), event);
    if (event.phase === GestureEventPhase.complete) board.ripple(event.center);
  },
});

/**
 * The lists of other recognizers are read immediately, so each recognizer must be declared after
 * those it refers to.
 */
const press = new PressGestureRecognizer({
  captureOnStart: [taps],
  handler: (event) => {
    journal.tell('Press', device(event), event);
    if (event.phase === GestureEventPhase.start) board.ripple(event.center);
  },
});

const drag = new DragGestureRecognizer({
  targetIdentifier,
  requireIdentifiedTargetToStart: true,
  captureOnStart: [taps, press],
  handler: (event) => {
    journal.tell('Drag', device(event), event);
    // The event holds changes since the last one, and the board adds them up, so each event must
    // be passed on exactly once.
    board.transform(event);
  },
});

/**
 * The counterpart of drag: both ask the same identifier, but this one requires that no card is
 * found at the start.
 */
const draw = new DrawGestureRecognizer({
  targetIdentifier,
  requireAbsentTargetToStart: true,
  minDistancePending: 4,
  captureOnStart: [taps, press],
  handler: (event) => {
    journal.tell('Draw', device(event), event);
    // The board needs all phases: it stores the stroke at the start and forgets it at the end.
    board.draw(event);
  },
});

const twoFingerTap = new TwoFingerTapGestureRecognizer({
  maxDistanceBetweenInitialInputs: 400,
  captureOnStart: [taps, press],
  handler: (event) => {
    journal.tell(event.phase === GestureEventPhase.complete ? 'Two-finger tap' : 'Tapping', device(event), event);
    if (event.phase === GestureEventPhase.complete) board.ripple(event.center);
  },
});

const pinch = new PinchGestureRecognizer({
  captureOnStart: [taps, press, drag, draw, twoFingerTap],
  handler: (event) => {
    journal.tell('Pinch', device(event), event);
    // Uses the same method as drag, so two fingers can move, resize and turn the card in one
    // gesture.
    board.transform(event);
  },
});

const wheel = new WheelGestureRecognizer({
  completeAllOnStart: [draw, drag],
  handler: (event) => {
    const name = event.isScaling ? 'Wheel zoom' : event.isRotating ? 'Wheel turn' : 'Wheel';
    journal.tell(name, 'wheel', event);
    // The final event is only written to the journal and doesn't change the card, unlike in drag
    // and pinch.
    if (!event.final) board.transform(event);
  },
});

const hover = new HoverGestureRecognizer({
  targetIdentifier,
  requireIdentifiedTargetToStart: true,
  handler: (event) => {
    journal.tell('Hover', device(event), event);
    // The final event has to arrive as well, because it removes the hover classes.
    board.hover(event);
  },
});

const keys = new KeyboardGestureRecognizer({
  handler: (event) => {
    // Makes keys readable: Shift and "a" become "Shift + A", and the space bar gets a visible
    // name.
    const held = event.pressedKeys.map((key) => (key === ' ' ? 'Space' : key.length === 1 ? key.toUpperCase() : key));
    journal.tell(event.phase === GestureEventPhase.start ? held.join(' + ') : undefined, 'keys', event);
  },
});

const manager = new GestureManager({ target: stage, shouldPreventScrolling: true });
for (const recognizer of [hover, taps, press, twoFingerTap, pinch, drag, draw, wheel, keys]) {
  manager.addGestureRecognizer(recognizer);
}
// A tap with the secondary button would otherwise open the browser's menu over the stage.
stage.addEventListener('contextmenu', (event) => event.preventDefault());

/** The number of taps is known only when the gesture is complete. */
function nameOfTaps(event: PointerGestureEvent): string {
  if (event.phase !== GestureEventPhase.complete) return 'Tapping';
  if (event.triggeringInput.button === PointerButton.Secondary) return 'Secondary tap';
  // The count is used as the index, so 2 gives "Double tap". The first entry only fills index 0,
  // and counts above 3 have no name.
  return ['Tap', 'Tap', 'Double tap', 'Triple tap'][event.tapCount]!;
}

/**
 * Two touching fingers give "2 fingers". When the last one is lifted the count can be 0, which
 * still gives "finger".
 */
function device(event: PointerGestureEvent): string {
  const { pointerType } = event.triggeringInput;
  return pointerType === 'touch' ? (event.pointersDown > 1 ? `${event.pointersDown} fingers` : 'finger') : pointerType;
}
