import type { GestureController } from './manager.ts';

export type InputTarget = HTMLElement | Window;

/** Made from a key event or a change of focus when held keys can no longer be trusted. It never enters the page. */
export const resetEventType = 'custom-reset';

/** Hears one kind of input and hands it to the manager. */
export abstract class InputListener {
  controller: GestureController | undefined;
  target: InputTarget | undefined;
  #installed: AbortController | undefined;

  constructor(target: InputTarget = window) {
    this.target = target;
  }

  /** Listens, with `hear`, to everything that this listener is for. */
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

  /** A passive listener can't cancel what the browser does by default, so the browser needn't wait for it. */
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

/** No recognizer takes touch events; they are heard because only they can keep the page from scrolling and zooming. */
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
    // With Control the wheel zooms the whole page, wherever it is turned.
    this.hear(window, ['wheel'], { passive: false }, (event) => {
      if (this.preventScrollingDefault && event.ctrlKey) preventDefault(event);
    });
  }
}

/** Keys go to the page, not to an element, so this one always hears the window. */
export class KeyboardInputListener extends InputListener {
  protected install(): void {
    this.hear(window, ['keydown'], { passive: false }, (event) => {
      if (!isTextField(event.target)) this.forwardEvent(event);
    });
    // While Meta is held the system keeps the releases of other keys to itself: nothing held before it can be trusted.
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
 * A press counts only on the target; what follows it is heard on the whole window. The target captures a pressed
 * pointer, so that the browser keeps reporting the pointer there wherever it goes.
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

/** A window has no capture, and a pointer may be gone by now: gestures go on without. */
function attempt(capture: () => void): void {
  try {
    capture();
  } catch {
    // Nothing depends on it.
  }
}
