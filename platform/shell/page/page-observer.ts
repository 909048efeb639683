import { containsPoint, type Point, type Rect } from '#common';
import type { DeclaredKey, KeyInput } from '#platform/shell';
import { type Accelerator, endsBrowserPage } from '#platform/shell/wire';
import { FocusMemory } from './focus-memory.ts';
import { isPressed, swallowKeys } from './keys.ts';
import { hideStrayFingers } from './stray-fingers.ts';
import { TabOrder } from './tab-order.ts';
import { isChild, messagesFrom } from './window-messages.ts';

/** What a document reports: a window's page to the screen and the main process, a frame inside a page to its parent. */
export type PageEvent =
  | { tessaro: 'pointer'; at: Point }
  | { tessaro: 'press'; at: Point }
  | { tessaro: 'focus'; focused: boolean }
  | { tessaro: 'key'; input: KeyInput }
  | { tessaro: 'leave-page' }
  | { tessaro: 'accelerator'; choice: number }
  | { tessaro: 'window-open'; url: string; name: string };

export type FromChild = PageEvent | { tessaro: 'hello' } | { tessaro: 'leave'; shift: boolean };

/** State that a page shares with every frame in it. */
export interface PageState {
  keys: readonly DeclaredKey[];
  accelerators: readonly Accelerator[];
  watchPointer: boolean;
  /** Whether the keyboard is in the window. */
  inFront: boolean;
  /** The areas of the document that other windows cover, in its own coordinates. */
  covered: readonly Rect[];
}

export type ToChild =
  | { tessaro: 'state'; state: PageState }
  | { tessaro: 'tab'; step: 'keyDown' | 'keyUp'; shift: boolean }
  | { tessaro: 'enter'; shift: boolean };

/** Observes one document and the frames in it, so that others needn't know how a page is divided into frames. */
export class PageObserver {
  readonly report: (pageEvent: PageEvent) => void;
  readonly #tabs: TabOrder;
  readonly #children = new Set<Window>();
  #state: PageState;
  #focused = false;

  constructor(state: PageState, report: (pageEvent: PageEvent) => void, leave?: (shift: boolean) => void) {
    this.#state = state;
    this.report = report;
    // Before all other listeners.
    hideStrayFingers((at) => this.#isElsewhere(at));
    const enterFrame = (frame: HTMLIFrameElement, shift: boolean) => {
      const child = frame.contentWindow;
      if (child && this.#children.has(child)) this.#tellChild(child, { tessaro: 'enter', shift });
    };
    this.#tabs = new TabOrder({ leave, enterFrame });

    swallowKeys(
      () => this.#state.keys,
      (input) => report({ tessaro: 'key', input }),
    );
    window.addEventListener('keydown', this.#keepFromBrowser, true);
    listenLast(this.#keepTabInside);
    listenLast(this.#offerKey);
    window.addEventListener('pointerdown', (event) => report({ tessaro: 'press', at: placeOf(event) }), true);
    window.addEventListener('focus', this.#checkFocus);
    window.addEventListener('blur', this.#checkFocus);
    new FocusMemory(() => document.hasFocus() || this.#state.inFront);
    messagesFrom<FromChild>(isChild, (message, child) => this.#hearChild(message, child));
  }

  change(changed: Partial<PageState>): void {
    this.#state = { ...this.#state, ...changed };
    const moves = ['pointermove', this.#reportMove, { capture: true, passive: true }] as const;
    if (this.#state.watchPointer) window.addEventListener(...moves);
    else window.removeEventListener(...moves);
    for (const child of this.#children) this.#tellState(child);
  }

  tab(step: 'keyDown' | 'keyUp', shift: boolean): void {
    const active = document.activeElement;
    const child = active instanceof HTMLIFrameElement ? active.contentWindow : null;
    if (child && this.#children.has(child)) this.#tellChild(child, { tessaro: 'tab', step, shift });
    else if (step === 'keyDown') this.#tabs.keyDown(shift);
    else this.#tabs.keyUp(shift);
  }

  enter(shift: boolean): void {
    this.#tabs.enter(shift);
  }

  /** Keeps Tab within the page: after the last element, the browser would move the focus to another window's frame. */
  readonly #keepTabInside = (event: KeyboardEvent) => {
    if (!event.isTrusted || event.key !== 'Tab' || event.defaultPrevented || event.ctrlKey || event.altKey) return;
    if (!this.#tabs.atEnd(event.shiftKey)) return;
    event.preventDefault();
    this.#tabs.move(event.shiftKey);
  };

  /** The page still gets the key, and so does a shortcut of the application's menu. */
  readonly #keepFromBrowser = (event: KeyboardEvent) => {
    const isShortcut = this.#state.accelerators.some((accelerator) => isPressed(accelerator, event));
    if (endsBrowserPage(event) && !isShortcut) event.preventDefault();
  };

  /** Reports keys that the page didn't handle, if they are shortcuts of the application's menu. */
  readonly #offerKey = (event: KeyboardEvent) => {
    if (!event.isTrusted || event.defaultPrevented) return;
    const chosen = this.#state.accelerators.find((accelerator) => isPressed(accelerator, event));
    if (!chosen && event.key !== 'F6') return;
    event.preventDefault();
    this.report(chosen ? { tessaro: 'accelerator', choice: chosen.choice } : { tessaro: 'leave-page' });
  };

  readonly #reportMove = (event: PointerEvent) => {
    if (event.isTrusted) this.report({ tessaro: 'pointer', at: placeOf(event) });
  };

  /** Delayed, because a document loses the focus for a moment when it moves into a frame inside it. */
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
        this.#tellState(child);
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

  #isElsewhere(at: Point): boolean {
    const own = { x: 0, y: 0, width: window.innerWidth, height: window.innerHeight };
    return !containsPoint(own, at) || this.#state.covered.some((rect) => containsPoint(rect, at));
  }

  #tellState(child: Window): void {
    const { x, y } = frameOf(child)?.getBoundingClientRect() ?? { x: 0, y: 0 };
    const covered = this.#state.covered.map((rect) => ({ ...rect, x: rect.x - x, y: rect.y - y }));
    this.#tellChild(child, { tessaro: 'state', state: { ...this.#state, covered } });
  }

  #tellChild(child: Window, message: ToChild): void {
    child.postMessage(message, '*');
  }
}

/** Adds a key listener that runs after all of the page's own, so that it can tell whether they handled the key. */
function listenLast(listener: (event: KeyboardEvent) => void): void {
  const moveToEnd = () => {
    window.removeEventListener('keydown', listener);
    window.addEventListener('keydown', listener);
  };
  window.addEventListener('keydown', moveToEnd, true);
}

function frameOf(child: Window): HTMLIFrameElement | null {
  return [...document.querySelectorAll('iframe')].find((frame) => frame.contentWindow === child) ?? null;
}

function placeOf(event: PointerEvent): Point {
  return { x: event.clientX, y: event.clientY };
}
