import {
  type InputProcessor,
  PinchGestureRecognizer,
  type PointerGestureRecognizer,
  WheelGestureRecognizer,
} from '#gestures';
import { createToolGestureGuard, toEngineGestureEvent, toEngineTapEvent } from './converters.ts';
import { ToolExtension } from './tool-extension.ts';

type GestureEvent = Parameters<typeof toEngineGestureEvent>[0];
type TapEvent = Parameters<typeof toEngineTapEvent>[0];

/** Two fingers that come down so near and so soon after one another zoom. */
const togetherInSpaceAndTime = { maxDistanceBetweenInitialInputs: 500, maxTimeBetweenInitialInputs: 500 };

/** A tool that hands its gestures on to the engine. Its recognizers are made anew when it is turned on. */
export abstract class GestureTool extends ToolExtension {
  #recognizers: readonly InputProcessor[] = [];

  protected abstract makeRecognizers(): readonly InputProcessor[];

  didTurnOnOrResume(): void {
    this.#recognizers = this.makeRecognizers();
    this.listenWith(this.#recognizers);
  }

  willTurnOffOrSuspend(): void {
    this.stopListeningWith(this.#recognizers);
    this.#recognizers = [];
  }

  protected listenWith(recognizers: readonly InputProcessor[]): void {
    for (const recognizer of recognizers) this.gestureManager.addGestureRecognizer(recognizer);
  }

  protected stopListeningWith(recognizers: readonly InputProcessor[]): void {
    for (const recognizer of recognizers) this.gestureManager.removeGestureRecognizer(recognizer);
  }

  /** Keeps pens away from whatever isn't drawing, as the user wants it. */
  protected get guard(): (event: PointerEvent) => boolean {
    return createToolGestureGuard(this.sdk.settings);
  }

  /** Hands every phase of a gesture to a method of the engine's half. */
  protected forward(method: string): (event: GestureEvent) => void {
    return (event) => this.callExtensionParentMethod(method, toEngineGestureEvent(event));
  }

  protected forwardTap(method: string): (event: TapEvent) => void {
    return (event) => this.callExtensionParentMethod(method, toEngineTapEvent(event));
  }

  /** Wheel and two fingers zoom, and take their pointers from what these recognizers have begun. */
  protected zoomRecognizers(
    begun: readonly PointerGestureRecognizer[],
    { pinch = {}, wheel = {} }: { pinch?: object; wheel?: object } = {},
  ): [PinchGestureRecognizer, WheelGestureRecognizer] {
    const handler = this.forward('zoomAction');
    return [
      new PinchGestureRecognizer({
        handler,
        maxSimultaneousGestures: 1,
        captureOnStart: begun,
        ...togetherInSpaceAndTime,
        ...pinch,
      }),
      new WheelGestureRecognizer({ handler, cancelAllOnStart: begun, ...wheel }),
    ];
  }
}
