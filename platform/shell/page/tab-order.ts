import { tabbable } from 'tabbable';

/** What lies around the document whose focus moves. */
export interface TabHost {
  /** The focus goes past the document's end; without it, it starts again at the other end. */
  leave?: (shift: boolean) => void;
  /** The focus goes on inside a frame. */
  enterFrame(frame: HTMLIFrameElement, shift: boolean): void;
}

/** Moves the focus as the Tab key does, for a script can't press a real one. */
export class TabOrder {
  readonly #host: TabHost;

  constructor(host: TabHost) {
    this.#host = host;
  }

  /** A Tab as if typed: the page may prevent it. */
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

  /** From outside to the first element, or with Shift to the last. */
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
    // Tab selects the text of the field that it comes to.
    else if (stop instanceof HTMLInputElement) stop.select();
  }
}

/** The elements that Tab stops at, in order; `tabbable` leaves out frames, so they are put in where they stand. */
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
  // The focus is on something that Tab itself never stops at, such as an entry of a menu.
  return shift ? stops.findLast((stop) => follows(from, stop)) : stops.find((stop) => follows(stop, from));
}

function follows(one: Element, other: Element): boolean {
  return Boolean(inDocument(other).compareDocumentPosition(inDocument(one)) & Node.DOCUMENT_POSITION_FOLLOWING);
}

/** The element itself, or the outermost host of the shadow tree that it lies in. */
function inDocument(element: Element): Element {
  const root = element.getRootNode();
  return root instanceof ShadowRoot ? inDocument(root.host) : element;
}

function activeElement(): Element | null {
  let element = document.activeElement;
  while (element?.shadowRoot?.activeElement) element = element.shadowRoot.activeElement;
  return element;
}

/** Answers whether the page lets the key do its work. */
function sendKey(type: 'keydown' | 'keyup', shiftKey: boolean): boolean {
  const key = { key: 'Tab', code: 'Tab', keyCode: 9, which: 9, shiftKey };
  const event = new KeyboardEvent(type, { ...key, bubbles: true, cancelable: true, composed: true, view: window });
  return (activeElement() ?? document.body ?? document.documentElement).dispatchEvent(event);
}
