import type { Point } from '#common';
import type { DeclaredKey, KeyInput } from '#platform/shell';
import type { Accelerator } from '#platform/shell/wire';
import { rememberFocus } from './focus-memory.ts';
import { isPressed, swallowKeys } from './keys.ts';
import { isChild, messagesFrom } from './messages.ts';
import { TabOrder } from './tab.ts';

/** What a document passes up: a window's page to the screen and the main process, a frame inside a page to its parent. */
export type Happening =
  | { tessaro: 'pointer'; at: Point }
  | { tessaro: 'press'; at: Point }
  | { tessaro: 'focus'; focused: boolean }
  | { tessaro: 'key'; input: KeyInput }
  | { tessaro: 'leave-page' }
  | { tessaro: 'accelerator'; choice: number }
  | { tessaro: 'window-open'; url: string; name: string };

export type FromChild = Happening | { tessaro: 'hello' } | { tessaro: 'leave'; shift: boolean };

export type ToChild =
  | { tessaro: 'keys'; keys: readonly DeclaredKey[] }
  | { tessaro: 'watch-pointer'; on: boolean }
  | { tessaro: 'accelerators'; accelerators: readonly Accelerator[] }
  | { tessaro: 'tab'; step: 'keyDown' | 'keyUp'; shift: boolean }
  | { tessaro: 'enter'; shift: boolean };

/** Watches one document and the frames in it, so that a page is one thing to the outside however it is framed. */
export class Happenings {
  readonly report: (happening: Happening) => void;
  readonly #tabs: TabOrder;
  readonly #children = new Set<Window>();
  #keys: readonly DeclaredKey[];
  #accelerators: readonly Accelerator[] = [];
  #watched = false;
  #focused = false;

  constructor(keys: readonly DeclaredKey[], report: (happening: Happening) => void, leave?: (shift: boolean) => void) {
    this.#keys = keys;
    this.report = report;
    const enterFrame = (frame: HTMLIFrameElement, shift: boolean) => {
      const child = frame.contentWindow;
      if (child && this.#children.has(child)) child.postMessage({ tessaro: 'enter', shift } satisfies ToChild, '*');
    };
    this.#tabs = new TabOrder({ leave, enterFrame });

    swallowKeys(
      () => this.#keys,
      (input) => report({ tessaro: 'key', input }),
    );
    window.addEventListener('keydown', this.#keepTabInside);
    window.addEventListener('keydown', this.#offerKey);
    window.addEventListener('pointerdown', (event) => report({ tessaro: 'press', at: placeOf(event) }), true);
    window.addEventListener('focus', this.#checkFocus);
    window.addEventListener('blur', this.#checkFocus);
    rememberFocus();
    messagesFrom<FromChild>(isChild, (message, child) => this.#hearChild(message, child));
  }

  declareKeys(keys: readonly DeclaredKey[]): void {
    this.#keys = keys;
    this.#tellChildren({ tessaro: 'keys', keys });
  }

  takeAccelerators(accelerators: readonly Accelerator[]): void {
    this.#accelerators = accelerators;
    this.#tellChildren({ tessaro: 'accelerators', accelerators });
  }

  watchPointer(on: boolean): void {
    this.#watched = on;
    if (on) window.addEventListener('pointermove', this.#reportMove, { capture: true, passive: true });
    else window.removeEventListener('pointermove', this.#reportMove, { capture: true });
    this.#tellChildren({ tessaro: 'watch-pointer', on });
  }

  tab(step: 'keyDown' | 'keyUp', shift: boolean): void {
    const active = document.activeElement;
    const child = active instanceof HTMLIFrameElement ? active.contentWindow : null;
    if (child && this.#children.has(child)) child.postMessage({ tessaro: 'tab', step, shift } satisfies ToChild, '*');
    else if (step === 'keyDown') this.#tabs.keyDown(shift);
    else this.#tabs.keyUp(shift);
  }

  enter(shift: boolean): void {
    this.#tabs.enter(shift);
  }

  /** A real Tab past the last element would go on in another window's frame. */
  readonly #keepTabInside = (event: KeyboardEvent) => {
    if (!event.isTrusted || event.key !== 'Tab' || event.defaultPrevented || event.ctrlKey || event.altKey) return;
    if (!this.#tabs.atEnd(event.shiftKey)) return;
    event.preventDefault();
    this.#tabs.move(event.shiftKey);
  };

  /** Keys that the page left alone may mean something on the desktop. */
  readonly #offerKey = (event: KeyboardEvent) => {
    if (!event.isTrusted || event.defaultPrevented) return;
    const chosen = this.#accelerators.find((accelerator) => isPressed(accelerator, event));
    if (!chosen && event.key !== 'F6') return;
    event.preventDefault();
    this.report(chosen ? { tessaro: 'accelerator', choice: chosen.choice } : { tessaro: 'leave-page' });
  };

  readonly #reportMove = (event: PointerEvent) => {
    if (event.isTrusted) this.report({ tessaro: 'pointer', at: placeOf(event) });
  };

  /** Later, because a document loses the focus for a moment when it passes to a frame inside it. */
  readonly #checkFocus = () => {
    setTimeout(() => {
      if (document.hasFocus() === this.#focused) return;
      this.#focused = !this.#focused;
      this.report({ tessaro: 'focus', focused: this.#focused });
    });
  };

  #hearChild(message: FromChild, child: Window): void {
    switch (message.tessaro) {
      case 'hello':
        this.#children.add(child);
        child.postMessage({ tessaro: 'keys', keys: this.#keys } satisfies ToChild, '*');
        child.postMessage({ tessaro: 'accelerators', accelerators: this.#accelerators } satisfies ToChild, '*');
        if (this.#watched) child.postMessage({ tessaro: 'watch-pointer', on: true } satisfies ToChild, '*');
        break;
      case 'leave':
        this.#tabs.move(message.shift, frameOf(child));
        break;
      case 'focus':
        this.#checkFocus();
        break;
      case 'pointer':
      case 'press': {
        const corner = frameOf(child)?.getBoundingClientRect() ?? { x: 0, y: 0 };
        this.report({ ...message, at: { x: message.at.x + corner.x, y: message.at.y + corner.y } });
        break;
      }
      default:
        this.report(message);
    }
  }

  #tellChildren(message: ToChild): void {
    for (const child of this.#children) child.postMessage(message, '*');
  }
}

function frameOf(child: Window): HTMLIFrameElement | null {
  return [...document.querySelectorAll('iframe')].find((frame) => frame.contentWindow === child) ?? null;
}

function placeOf(event: PointerEvent): Point {
  return { x: event.clientX, y: event.clientY };
}
