import {
  type InputListener,
  type InputTarget,
  KeyboardInputListener,
  PointerInputListener,
  TouchInputListener,
  WheelInputListener,
} from './listeners.ts';
import { PointerGestureRecognizer } from './pointer-recognizer.ts';

/** The gesture manager, as recognizers and listeners see it. */
export interface GestureController {
  /** The element, or the window, on which gestures are recognized. */
  readonly inputTarget: InputTarget;
  processEvent(event: Event): void;
  removeProcessor(recognizer: InputProcessor): void;
  /** Called when a gesture claims a pointer. All other gestures with that pointer are canceled. */
  onGlobalPointerInputCaptured(pointerId: number, gestureId: string): void;
}

/** Any recognizer, as its manager sees it. */
export interface InputProcessor {
  setController(controller: GestureController): void;
  shouldProcess(event: Event): boolean;
  processEvent(event: Event): void;
  destroy(): void;
}

export abstract class GestureManagerBase implements GestureController {
  readonly listeners = new Set<InputListener>();
  readonly processors = new Set<InputProcessor>();

  abstract readonly inputTarget: InputTarget;
  abstract onGlobalPointerInputCaptured(pointerId: number, gestureId: string): void;

  addListener(listener: InputListener): void {
    this.listeners.add(listener);
    listener.setController(this);
    listener.addEventListeners();
  }

  removeListener(listener: InputListener): void {
    if (this.listeners.delete(listener)) listener.destroy();
  }

  addProcessor(recognizer: InputProcessor): void {
    this.processors.add(recognizer);
    recognizer.setController(this);
  }

  removeProcessor(recognizer: InputProcessor): void {
    if (this.processors.delete(recognizer)) recognizer.destroy();
  }

  shouldProcess(event: Event, recognizer: InputProcessor): boolean {
    return recognizer.shouldProcess(event);
  }

  /**
   * Passes an event to every recognizer, in the order in which they were added. A recognizer can't stop the event for
   * the others.
   */
  processEvent(event: Event): void {
    for (const recognizer of this.processors) {
      if (this.shouldProcess(event, recognizer)) recognizer.processEvent(event);
    }
  }

  destroy(): void {
    for (const listener of this.listeners) this.removeListener(listener);
    for (const recognizer of this.processors) this.removeProcessor(recognizer);
  }
}

export interface GestureManagerOptions {
  /** The element on which gestures are recognized. By default, the window. */
  target?: HTMLElement;
  /** Prevents the page from scrolling and zooming by touch and wheel. */
  shouldPreventScrolling?: boolean;
}

/** Listens to the input of one element and passes it to the added recognizers. */
export class GestureManager extends GestureManagerBase {
  readonly recognizers = new Set<InputProcessor>();
  readonly target: InputTarget;

  constructor({ target, shouldPreventScrolling = false }: GestureManagerOptions = {}) {
    super();
    this.target = target ?? window;
    this.addListener(new TouchInputListener(this.target, shouldPreventScrolling));
    this.addListener(new WheelInputListener(this.target, shouldPreventScrolling));
    this.addListener(new KeyboardInputListener(this.target));
    this.addListener(new PointerInputListener(this.target));
  }

  get inputTarget(): InputTarget {
    return this.target;
  }

  addGestureRecognizer(recognizer: InputProcessor): void {
    this.recognizers.add(recognizer);
    this.addProcessor(recognizer);
  }

  removeGestureRecognizer(recognizer: InputProcessor | null | undefined): void {
    if (recognizer) this.removeProcessor(recognizer);
  }

  override removeProcessor(recognizer: InputProcessor): void {
    this.recognizers.delete(recognizer);
    super.removeProcessor(recognizer);
  }

  onGlobalPointerInputCaptured(pointerId: number, gestureId: string): void {
    for (const recognizer of this.recognizers) {
      if (recognizer instanceof PointerGestureRecognizer) recognizer.onInputCaptured(pointerId, gestureId);
    }
  }

  override destroy(): void {
    this.recognizers.clear();
    super.destroy();
  }
}
