import {
  DragGestureRecognizer,
  type InputProcessor,
  PinchGestureRecognizer,
  type PointerGestureEvent,
  type PointerRecognizerOptions,
  WheelGestureRecognizer,
} from '#gestures';
import { createToolGestureGuard, toEngineGestureEvent, toEngineTapEvent } from './converters.ts';
import { ToolExtension } from './tool-extension.ts';

/** A tool that makes its recognizers anew each time it is turned on, and removes exactly these when it goes off. */
export abstract class RecognizingTool extends ToolExtension {
  /** Keeps pen erasers out, and pens too while the user prefers to draw with them. */
  protected readonly guard = createToolGestureGuard(this.sdk.settings);
  #recognizers: readonly InputProcessor[] = [];

  protected abstract makeRecognizers(): readonly InputProcessor[];

  didTurnOnOrResume(): void {
    this.#recognizers = this.makeRecognizers();
    for (const recognizer of this.#recognizers) this.gestureManager.addGestureRecognizer(recognizer);
  }

  willTurnOffOrSuspend(): void {
    for (const recognizer of this.#recognizers) this.gestureManager.removeGestureRecognizer(recognizer);
    this.#recognizers = [];
  }

  /** Hands every event of a gesture to a call of the engine's half. */
  protected forward(call: string): (event: Parameters<typeof toEngineGestureEvent>[0]) => void {
    return (event) => void this.callExtensionParentMethod(call, toEngineGestureEvent(event));
  }

  protected forwardTap(call: string): (event: PointerGestureEvent) => void {
    return (event) => void this.callExtensionParentMethod(call, toEngineTapEvent(event));
  }

  protected drag(gestureName: string, options: Omit<PointerRecognizerOptions, 'gestureName'>): DragGestureRecognizer {
    const shouldCreateGesture = this.guard;
    return new DragGestureRecognizer({ gestureName, maxSimultaneousGestures: 1, shouldCreateGesture, ...options });
  }

  /** Two fingers and the wheel, which enlarge and push the slide and end a drag that was under way. */
  protected zoom(drag?: DragGestureRecognizer): [PinchGestureRecognizer, WheelGestureRecognizer] {
    const handler = this.forward('zoomAction');
    const pinch = new PinchGestureRecognizer({
      handler,
      maxSimultaneousGestures: 1,
      maxDistanceBetweenInitialInputs: 500,
      maxTimeBetweenInitialInputs: 500,
      ...(drag && { captureOnStart: [drag] }),
    });
    return [pinch, new WheelGestureRecognizer({ handler, ...(drag && { cancelAllOnStart: [drag] }) })];
  }
}
