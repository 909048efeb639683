import {
  DragGestureRecognizer,
  HoverGestureRecognizer,
  type InputProcessor,
  PinchGestureRecognizer,
  TapGestureRecognizer,
  WheelGestureRecognizer,
} from '#gestures';
import { createToolGestureGuard, toEngineGestureEvent, toEngineTapEvent } from './converters.ts';
import { ToolExtension } from './tool-extension.ts';

/** Adds an object where a hand taps, or as large as it draws it. */
export class AddObjectTool extends ToolExtension {
  readonly wasmParentClassName = 'ZTAddObjectTool';
  #recognizers: InputProcessor[] = [];

  didTurnOnOrResume(): void {
    this.#recognizers = this.#makeRecognizers();
    for (const recognizer of this.#recognizers) this.gestureManager.addGestureRecognizer(recognizer);
  }

  willTurnOffOrSuspend(): void {
    for (const recognizer of this.#recognizers) this.gestureManager.removeGestureRecognizer(recognizer);
    this.#recognizers = [];
  }

  #makeRecognizers(): InputProcessor[] {
    const shouldCreateGesture = createToolGestureGuard(this.sdk.settings);
    const forward = (name: string) => (event: Parameters<typeof toEngineGestureEvent>[0]) =>
      this.callExtensionParentMethod(name, toEngineGestureEvent(event));
    const drag = new DragGestureRecognizer({
      gestureName: 'AddObjectDrag',
      handler: forward('addObjectDragAction'),
      shouldCreateGesture,
      maxSimultaneousGestures: 1,
    });
    const tap = new TapGestureRecognizer({
      gestureName: 'AddObjectTap',
      handler: (event) => this.callExtensionParentMethod('addObjectTapAction', toEngineTapEvent(event)),
      shouldCreateGesture,
      maxSimultaneousGestures: 1,
    });
    const pinch = new PinchGestureRecognizer({
      handler: forward('zoomAction'),
      maxSimultaneousGestures: 1,
      captureOnStart: [drag],
      maxDistanceBetweenInitialInputs: 500,
      maxTimeBetweenInitialInputs: 500,
    });
    const wheel = new WheelGestureRecognizer({ handler: forward('zoomAction'), cancelAllOnStart: [drag] });
    const hover = new HoverGestureRecognizer({ gestureName: 'AddObjectHover', handler: forward('hoverAction') });
    return [drag, tap, pinch, wheel, hover];
  }
}
