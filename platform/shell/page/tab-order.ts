import { tabbable } from 'tabbable';

/** Moves the focus out of the document. */
export interface TabHost {
  /** Called when the focus moves past the end of the document. Without it, the focus starts again at the other end. */
  leave?: (shift: boolean) => void;
  /** Moves the focus into a frame. */
  enterFrame(frame: HTMLIFrameElement, shift: boolean): void;
}

/** Moves the focus as the Tab key does, because scripts can't press a real one. */
export class TabOrder {
  readonly #host: TabHost;

  constructor(host: TabHost) {
    this.#host = host;
  }

  /** Simulates pressing Tab: the page gets a "keydown", which it may prevent. */
  keyDown(shift: boolean): void {
    if (sendKey('keydown', shift)) this.move(shift);
  }

  keyUp(shift: boolean): void {
    sendKey('keyup', shift);
  }

  move(shift: boolean, from = activeElement()): void {
    const stops = tabStops();
    const next = stopAfter(stops, from, shift);
    if (next) this.#focus(next, shift);
    else if (this.#host.leave) this.#host.leave(shift);
    else this.enter(shift);
  }

  /** Focuses the first element, or with Shift the last one, when the focus comes from outside. */
  enter(shift: boolean): void {
    const next = tabStops().at(shift ? -1 : 0);
    if (next) this.#focus(next, shift);
  }

  /** Whether a real Tab would leave the document from here. */
  atEnd(shift: boolean): boolean {
    return !stopAfter(tabStops(), activeElement(), shift);
  }

  #focus(stop: HTMLElement, shift: boolean): void {
    stop.focus({ focusVisible: true } as FocusOptions);
    if (stop instanceof HTMLIFrameElement) this.#host.enterFrame(stop, shift);
    // As with a real Tab, the text of a focused field is selected.
    else if (stop instanceof HTMLInputElement) stop.select();
  }
}

/**
 * Returns the elements at which Tab stops, in order. `tabbable` leaves out frames, so they are inserted at their
 * position.
 */
function tabStops(): HTMLElement[] {
  const root = [...document.querySelectorAll<HTMLElement>('dialog:modal')].at(-1) ?? document.body;
  if (!root) return [];
  const stops = tabbable(root, { getShadowRoot: true }) as HTMLElement[];
  for (const frame of root.querySelectorAll('iframe')) {
    if (frame.tabIndex < 0 || !frame.checkVisibility({ visibilityProperty: true })) continue;
    const place = stops.findIndex((stop) => stop.tabIndex <= 0 && follows(stop, frame));
    stops.splice(place < 0 ? stops.length : place, 0, frame);
  }
  return stops;
}

function stopAfter(stops: readonly HTMLElement[], from: Element | null, shift: boolean): HTMLElement | undefined {
  if (!from || from === document.body || from === document.documentElement) return stops.at(shift ? -1 : 0);
  const index = stops.indexOf(from as HTMLElement);
  if (index >= 0) return stops[index + (shift ? -1 : 1)];
  // The focused element isn't a tab stop itself, for example an entry of a menu.
  return shift ? stops.findLast((stop) => follows(from, stop)) : stops.find((stop) => follows(stop, from));
}

function follows(one: Element, other: Element): boolean {
  return Boolean(inDocument(other).compareDocumentPosition(inDocument(one)) & Node.DOCUMENT_POSITION_FOLLOWING);
}

/** Returns the element itself, or the outermost host of the shadow tree that contains it. */
function inDocument(element: Element): Element {
  const root = element.getRootNode();
  return root instanceof ShadowRoot ? inDocument(root.host) : element;
}

function activeElement(): Element | null {
  let element = document.activeElement;
  while (element?.shadowRoot?.activeElement) element = element.shadowRoot.activeElement;
  return element;
}

/** Sends a simulated Tab event. Returns false if the page prevented it. */
function sendKey(type: 'keydown' | 'keyup', shiftKey: boolean): boolean {
  const key = { key: 'Tab', code: 'Tab', keyCode: 9, which: 9, shiftKey };
  const event = new KeyboardEvent(type, { ...key, bubbles: true, cancelable: true, composed: true, view: window });
  return (activeElement() ?? document.body ?? document.documentElement).dispatchEvent(event);
}
