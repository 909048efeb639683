import type { TuioCursor } from './frame.ts';

/** A current contact, with the fields for its events. */
interface Contact extends PointerEventInit {
  target: EventTarget;
  startScreenX: number;
  startScreenY: number;
  startTime: number;
  screenX: number;
  screenY: number;
}

/** A contact is a click if it is shorter (milliseconds) and moves less (pixels) than this. */
const clickTime = 500;
const clickDistance = 10;

/** Turns the contacts of a touch server into mouse and pointer events, like those of ordinary devices. */
export class TuioPointerEmulator {
  readonly #contacts = new Map<number, Contact>();
  #primaryId: number | undefined;
  #lastEntered: EventTarget | undefined;

  pointerIsActive(id: number): boolean {
    return this.#contacts.has(id);
  }

  getActivePointerIds(): number[] {
    return [...this.#contacts.keys()];
  }

  hasActivePointers(): boolean {
    return this.#contacts.size > 0;
  }

  pointerStart(cursor: TuioCursor): void {
    const place = placeOf(cursor);
    const target = document.elementFromPoint(place.clientX, place.clientY) ?? document;
    this.#primaryId ??= cursor.tuioId;
    const contact: Contact = {
      ...common,
      ...place,
      ...shapeOf(cursor),
      target,
      pointerId: cursor.tuioId,
      isPrimary: this.#primaryId === cursor.tuioId,
      pointerType: cursor.isPen ? 'pen' : 'touch',
      button: cursor.isEraser ? 5 : 0,
      buttons: cursor.isEraser ? 32 : 1,
      movementX: 0,
      movementY: 0,
      startScreenX: place.screenX,
      startScreenY: place.screenY,
      startTime: Date.now(),
    };
    this.#contacts.set(cursor.tuioId, contact);
    dispatch(contact, 'move');
    this.#enter(contact);
    dispatch(contact, 'down');
  }

  /** Sends the events to the element where the contact began, wherever it is now. */
  pointerMove(cursor: TuioCursor): void {
    const contact = this.#contacts.get(cursor.tuioId);
    const place = placeOf(cursor);
    if (!contact || (place.screenX === contact.screenX && place.screenY === contact.screenY)) return;
    const movementX = place.screenX - contact.screenX;
    const movementY = place.screenY - contact.screenY;
    Object.assign(contact, place, shapeOf(cursor), { movementX, movementY, button: -1 });
    dispatch(contact, 'move');
  }

  pointerEnd(id: number): void {
    const contact = this.#contacts.get(id);
    if (!contact) return;
    this.#contacts.delete(id);
    if (this.#primaryId === id) this.#primaryId = undefined;
    const last = { ...contact, button: 0, buttons: 0, pressure: 0 };
    dispatch(last, 'up');
    const { screenX, screenY, startScreenX, startScreenY, startTime } = contact;
    const distance = Math.hypot(screenX - startScreenX, screenY - startScreenY);
    if (Date.now() - startTime < clickTime && distance < clickDistance) {
      contact.target.dispatchEvent(new MouseEvent('click', last));
    }
  }

  endAllActivePointers(): void {
    for (const id of this.getActivePointerIds()) this.pointerEnd(id);
  }

  #enter(contact: Contact): void {
    const last = this.#lastEntered;
    if (contact.target === last) return;
    if (last) {
      for (const Kind of [MouseEvent, PointerEvent]) {
        send(Kind, last, 'out', contact);
        send(Kind, last, 'leave', contact);
      }
    }
    for (const Kind of [MouseEvent, PointerEvent]) {
      send(Kind, contact.target, 'over', contact);
      send(Kind, contact.target, 'enter', contact);
    }
    this.#lastEntered = contact.target;
  }
}

const common = { cancelable: true, bubbles: true };

function dispatch(contact: Contact, what: string): void {
  send(MouseEvent, contact.target, what, contact);
  send(PointerEvent, contact.target, what, contact);
}

function send(Kind: typeof MouseEvent | typeof PointerEvent, target: EventTarget, what: string, init: Contact): void {
  const bubbles = what !== 'enter' && what !== 'leave';
  const name = `${Kind === MouseEvent ? 'mouse' : 'pointer'}${what}`;
  target.dispatchEvent(new Kind(name, { ...init, bubbles }));
}

/** Assumes that the page fills the window, and the window the screen. */
function placeOf({ screenNormalizedX, screenNormalizedY }: TuioCursor) {
  const x = screenNormalizedX * window.innerWidth;
  const y = screenNormalizedY * window.innerHeight;
  return { clientX: x, clientY: y, screenX: x, screenY: y };
}

function shapeOf({ contactWidth, contactHeight, pressure }: TuioCursor) {
  return { width: contactWidth, height: contactHeight, pressure };
}
