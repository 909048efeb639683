import { GestureManager } from '#gestures';

interface Pointer {
  id?: number;
  at?: number;
  x?: number;
  y?: number;
  device?: 'mouse' | 'touch' | 'pen';
  button?: number;
  buttons?: number;
  on?: EventTarget;
}

/** A surface with a gesture manager, and events with a time and position that the test chooses. */
export class Stage {
  readonly surface = document.body.appendChild(document.createElement('div'));
  readonly manager = new GestureManager({ target: this.surface });

  pointer(type: string, { id = 1, at = 0, x = 0, y = 0, device = 'touch', on = this.surface, ...rest }: Pointer): void {
    const event = new MouseEvent(`pointer${type}`, { clientX: x, clientY: y, bubbles: true, ...rest });
    // jsdom has no pointer events, so a mouse event gets the missing fields.
    this.#dispatch(on, Object.assign(event, { pointerId: id, pointerType: device, width: 1, height: 1 }), at);
  }

  wheel(init: WheelEventInit & { at?: number }): void {
    this.#dispatch(this.surface, new WheelEvent('wheel', { bubbles: true, cancelable: true, ...init }), init.at ?? 0);
  }

  key(type: 'down' | 'up', key: string, code = '', init: KeyboardEventInit & { at?: number; on?: Element } = {}): void {
    const event = new KeyboardEvent(`key${type}`, { key, code, bubbles: true, cancelable: true, ...init });
    this.#dispatch(init.on ?? document.body, event, init.at ?? 0);
  }

  destroy(): void {
    this.manager.destroy();
    this.surface.remove();
  }

  #dispatch(target: EventTarget, event: Event, at: number): void {
    Object.defineProperty(event, 'timeStamp', { value: at });
    target.dispatchEvent(event);
  }
}
