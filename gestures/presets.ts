import { type PointerRecognizerOptions, pointerPresets } from './pointer-options.ts';
import { PointerGestureRecognizer } from './pointer-recognizer.ts';

/** Starts once the pointer has moved 5 pixels. */
export class DragGestureRecognizer extends PointerGestureRecognizer {
  constructor(options: PointerRecognizerOptions) {
    super(options, pointerPresets.drag);
  }
}

/** Starts with the press. Its events include all data for drawing a stroke. */
export class DrawGestureRecognizer extends PointerGestureRecognizer {
  constructor(options: PointerRecognizerOptions) {
    super(options, pointerPresets.draw);
  }
}

/** Recognizes two fingers that move, rotate or spread. One of them may be lifted and pressed again. */
export class PinchGestureRecognizer extends PointerGestureRecognizer {
  constructor(options: PointerRecognizerOptions) {
    super(options, pointerPresets.pinch);
  }
}

/** Recognizes a press of half a second without movement. */
export class PressGestureRecognizer extends PointerGestureRecognizer {
  constructor(options: PointerRecognizerOptions) {
    super(options, pointerPresets.press);
  }
}

/** Handles only presses and releases: a finger that moves away and back has tapped, too. */
export class TapGestureRecognizer extends PointerGestureRecognizer {
  constructor(options: PointerRecognizerOptions) {
    super(options, pointerPresets.tap);
  }
}

/** With a lower `minTapsToComplete`, it also completes with fewer taps, after waiting for another one. */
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
