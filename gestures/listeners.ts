import type { GestureController } from './manager.ts';

export type InputTarget = HTMLElement | Window;

/**
 * An internal event that is never dispatched in the page. It replaces a key or focus event after which pressed keys are
 * uncertain.
 */
export const resetEventType = 'custom-reset';

/** Listens to one kind of input and passes it to the manager. */
export abstract class InputListener {
  controller: GestureController | undefined;
  target: InputTarget | undefined;
  #installed: AbortController | undefined;

  constructor(target: InputTarget = window) {
    this.target = target;
  }

  /** Adds all event listeners, with `hear`. */
  protected abstract install(target: InputTarget): void;

  setController(manager: GestureController): void {
    this.controller = manager;
  }

  addEventListeners(): void {
    this.removeEventListeners();
    this.#installed = new AbortController();
    if (this.target) this.install(this.target);
  }

  removeEventListeners(): void {
    this.#installed?.abort();
    this.#installed = undefined;
  }

  forwardEvent(event: Event): void {
    this.controller?.processEvent(event);
  }

  destroy(): void {
    this.removeEventListeners();
    this.controller = undefined;
    this.target = undefined;
  }

  /** `passive`: the listener can't cancel the browser's default action, so the browser doesn't wait for it. */
  protected hear<Name extends keyof WindowEventMap>(
    on: EventTarget,
    names: readonly Name[],
    { passive }: { passive: boolean },
    listener: (event: WindowEventMap[Name]) => void,
  ): void {
    const signal = this.#installed?.signal;
    for (const name of names) on.addEventListener(name, listener as EventListener, { passive, signal });
  }
}

/** Prevents the page from scrolling and zooming, which only touch events can do. No recognizer uses them. */
export class TouchInputListener extends InputListener {
  readonly preventScrollingDefault: boolean;

  constructor(target?: InputTarget, preventScrollingDefault = false) {
    super(target);
    this.preventScrollingDefault = preventScrollingDefault;
  }

  protected install(target: InputTarget): void {
    this.hear(target, ['touchstart'], { passive: true }, (event) => this.forwardEvent(event));
    this.hear(target, ['touchmove'], { passive: false }, (event) => {
      if (this.preventScrollingDefault) preventDefault(event);
    });
    this.hear(window, ['touchmove'], { passive: false }, (event) => {
      this.forwardEvent(event);
      if (this.preventScrollingDefault && event.touches.length !== 1) preventDefault(event);
    });
    this.hear(window, ['touchend', 'touchcancel'], { passive: true }, (event) => this.forwardEvent(event));
  }
}

export class WheelInputListener extends InputListener {
  readonly preventScrollingDefault: boolean;

  constructor(target?: InputTarget, preventScrollingDefault = false) {
    super(target);
    this.preventScrollingDefault = preventScrollingDefault;
  }

  protected install(target: InputTarget): void {
    this.hear(target, ['wheel'], { passive: false }, (event) => {
      this.forwardEvent(event);
      if (this.preventScrollingDefault) preventDefault(event);
    });
    // With Control, the wheel zooms the whole page, even if the pointer is outside the target.
    this.hear(window, ['wheel'], { passive: false }, (event) => {
      if (this.preventScrollingDefault && event.ctrlKey) preventDefault(event);
    });
  }
}

/** Listens to the window, because key events aren't sent to the target element. */
export class KeyboardInputListener extends InputListener {
  protected install(): void {
    this.hear(window, ['keydown'], { passive: false }, (event) => {
      if (!isTextField(event.target)) this.forwardEvent(event);
    });
    // While Meta is pressed, the system doesn't report the release of other keys, so all pressed keys are uncertain.
    this.hear(window, ['keyup'], { passive: false }, (event) => {
      this.forwardEvent(event.key === 'Meta' && !isTextField(event.target) ? resetEvent(event) : event);
    });
    this.hear(window, ['blur'], { passive: true }, (event) => {
      if (event.target === event.currentTarget) this.forwardEvent(resetEvent());
    });
    this.hear(window, ['focusin'], { passive: true }, (event) => {
      if (isTextField(event.target)) this.forwardEvent(resetEvent());
    });
  }
}

/**
 * Listens for presses on the target, and for all later events on the whole window. The target captures a pressed
 * pointer, so that the browser reports its events there wherever it moves.
 */
export class PointerInputListener extends InputListener {
  protected install(target: InputTarget): void {
    this.hear(target, ['pointerenter', 'pointerleave'], { passive: true }, (event) => this.forwardEvent(event));
    this.hear(target, ['pointerdown'], { passive: true }, (event) => {
      attempt(() => (target as HTMLElement).setPointerCapture(event.pointerId));
      this.forwardEvent(event);
    });
    this.hear(window, ['pointermove'], { passive: true }, (event) => this.forwardEvent(event));
    this.hear(window, ['pointerup', 'pointercancel'], { passive: true }, (event) => {
      attempt(() => (target as HTMLElement).releasePointerCapture(event.pointerId));
      this.forwardEvent(event);
    });
  }
}

function preventDefault(event: Event): void {
  if (event.cancelable) event.preventDefault();
}

function isTextField(target: EventTarget | null): boolean {
  return target instanceof Element && (target.tagName === 'INPUT' || target.tagName === 'TEXTAREA');
}

function resetEvent(cause?: KeyboardEvent): KeyboardEvent {
  if (!cause) return new KeyboardEvent(resetEventType);
  const { key, code, location, ctrlKey, altKey, metaKey, shiftKey } = cause;
  return new KeyboardEvent(resetEventType, { key, code, location, ctrlKey, altKey, metaKey, shiftKey });
}

/** Ignores errors: a window can't capture pointers, and the pointer may no longer exist. */
function attempt(capture: () => void): void {
  try {
    capture();
  } catch {
    // Gestures work without the capture.
  }
}
