import {
  DragGestureRecognizer,
  DrawGestureRecognizer,
  type GestureEventPhase,
  GestureManager,
  HoverGestureRecognizer,
  type InputProcessor,
  KeyboardGestureRecognizer,
  PinchGestureRecognizer,
  TapGestureRecognizer,
  TwoFingerTapGestureRecognizer,
  WheelGestureRecognizer,
} from '#gestures';

declare global {
  interface Window {
    /** Every event that a handler heard: the recognizer's name and the phase. */
    heard: { name: string; phase: GestureEventPhase; gestureId: string }[];
  }
}

window.heard = [];
const handler = ({ name, phase, gestureId }: Window['heard'][number]) => {
  window.heard.push({ name, phase, gestureId });
};
const touchAndPen = ['touch', 'pen'] as const;

/** Recognizers as overlays combine them, in the order in which they are added. */
const sets: Record<string, () => InputProcessor[]> = {
  cover: () => {
    const mouseTap = new TapGestureRecognizer({
      handler,
      gestureName: 'mouse-tap',
      supportedInputTypes: ['mouse'],
      maxSimultaneousGestures: 1,
    });
    const touchTap = new TapGestureRecognizer({
      handler,
      gestureName: 'touch-tap',
      supportedInputTypes: touchAndPen,
      maxSimultaneousGestures: 1,
    });
    const mouseDrag = new DragGestureRecognizer({
      handler,
      gestureName: 'mouse-drag',
      supportedInputTypes: ['mouse'],
      minDistancePending: 2,
      captureOnStart: [mouseTap],
    });
    const touchDrag = new DragGestureRecognizer({
      handler,
      gestureName: 'touch-drag',
      supportedInputTypes: touchAndPen,
      maxSimultaneousGestures: 1,
      captureOnStart: [touchTap],
    });
    const wheel = new WheelGestureRecognizer({ handler, completeAllOnStart: [touchDrag] });
    return [mouseDrag, mouseTap, touchTap, touchDrag, wheel, new KeyboardGestureRecognizer({ handler })];
  },
  spot: () => {
    const hover = new HoverGestureRecognizer({ handler, supportedEventTypes: ['pointermove'] });
    const mouseDrag = new DragGestureRecognizer({
      handler,
      supportedInputTypes: ['mouse'],
      minDistancePending: 2,
      captureOnStart: [hover],
    });
    const tap = new TapGestureRecognizer({ handler, supportedInputTypes: touchAndPen, maxSimultaneousGestures: 1 });
    const toggle = new TwoFingerTapGestureRecognizer({
      handler,
      gestureName: 'toggle',
      requireAbsentTargetToStart: true,
      targetIdentifier: ({ point }) => (point.x < 400 ? 'spot' : undefined),
    });
    const transform = new PinchGestureRecognizer({
      handler,
      gestureName: 'transform',
      minPointersToStart: 1,
      scaleCombinedThresholdPending: 0.01,
      captureOnStart: [hover, tap],
    });
    return [hover, mouseDrag, tap, toggle, transform];
  },
  paper: () => [new DrawGestureRecognizer({ handler })],
};

const target = document.querySelector<HTMLElement>('#surface')!;
const manager = new GestureManager({ target, shouldPreventScrolling: true });
for (const recognizer of sets[location.hash.slice(1)]!()) manager.addGestureRecognizer(recognizer);
