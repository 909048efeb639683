import { type PointerRecognizerOptions, pointerPresets } from './pointer-options.ts';
import { PointerGestureRecognizer } from './pointer-recognizer.ts';

/** Starts once the pointer has moved 5 pixels. */
export class DragGestureRecognizer extends PointerGestureRecognizer {
  constructor(options: PointerRecognizerOptions) {
    super(options, pointerPresets.drag);
  }
}

/** Starts at the press, and carries all that the platform knows of a stroke. */
export class DrawGestureRecognizer extends PointerGestureRecognizer {
  constructor(options: PointerRecognizerOptions) {
    super(options, pointerPresets.draw);
  }
}

/** Two fingers that move, turn or spread; one of them may leave and come back. */
export class PinchGestureRecognizer extends PointerGestureRecognizer {
  constructor(options: PointerRecognizerOptions) {
    super(options, pointerPresets.pinch);
  }
}

/** A pointer that rests for half a second. */
export class PressGestureRecognizer extends PointerGestureRecognizer {
  constructor(options: PointerRecognizerOptions) {
    super(options, pointerPresets.press);
  }
}

/** Sees presses and lifts only: a finger that wanders off and comes back has tapped. */
export class TapGestureRecognizer extends PointerGestureRecognizer {
  constructor(options: PointerRecognizerOptions) {
    super(options, pointerPresets.tap);
  }
}

/** With a lower `minTapsToComplete` it also completes with fewer taps, once the wait for another has run out. */
export class DoubleTapGestureRecognizer extends PointerGestureRecognizer {
  constructor(options: PointerRecognizerOptions) {
    super(options, pointerPresets.doubleTap);
  }
}

export class TripleTapGestureRecognizer extends PointerGestureRecognizer {
  constructor(options: PointerRecognizerOptions) {
    super(options, pointerPresets.tripleTap);
  }
}

export class TwoFingerTapGestureRecognizer extends PointerGestureRecognizer {
  constructor(options: PointerRecognizerOptions) {
    super(options, pointerPresets.twoFingerTap);
  }
}
