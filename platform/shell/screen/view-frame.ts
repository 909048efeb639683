import type { Rect } from '#common';
import type { DrawnView, ToFrame } from '#platform/shell/wire';
import { element, hideFromReaders, place } from './element.ts';

/** Permissions of every page. Without `cross-origin-isolated` it would have no shared memory. */
const open = ['autoplay', 'clipboard-write', 'cross-origin-isolated', 'fullscreen'];

/**
 * Permissions of trusted pages only. The browser may have been started so that it allows screen capture without asking.
 */
const guarded = ['camera', 'clipboard-read', 'display-capture', 'microphone'];

/** Sandbox permissions: everything except opening windows and navigating the whole screen. */
const permitted =
  'allow-scripts allow-same-origin allow-forms allow-modals allow-downloads allow-pointer-lock allow-orientation-lock';

/** One page. Its frame element must not be removed or moved in the document, because that would reload the page. */
export class ViewFrame {
  readonly id: number;
  zoom: number;
  #frame: HTMLIFrameElement;
  #load: number;

  constructor(view: DrawnView) {
    this.id = view.id;
    this.zoom = view.zoom;
    this.#load = view.load;
    this.#frame = createFrame(view);
  }

  get frame(): HTMLIFrameElement {
    return this.#frame;
  }

  draw(view: DrawnView, state: { depth: number; title: string }): void {
    if (view.load !== this.#load) this.#loadAnew(view);
    const frame = this.#frame;
    frame.ariaLabel = state.title;
    hideFromReaders(frame, !view.visible);
    frame.style.zIndex = String(state.depth);
    frame.classList.toggle('unseen', !view.visible);
    frame.classList.toggle('opaque', !view.transparent);
    this.zoom = view.zoom;
    frame.style.backgroundColor = view.backgroundColor ?? '';
    frame.style.zoom = view.zoom === 1 ? '' : String(view.zoom);
    // The browser's zoom also scales the position and size of the frame.
    if (view.bounds) place(frame, scaleRect(view.bounds, 1 / view.zoom));
    else Object.assign(frame.style, { left: '0', top: '0', width: '100%', height: '100%' });
  }

  tell(message: ToFrame): void {
    this.#frame.contentWindow?.postMessage(message, '*');
  }

  /**
   * Loads the view in a new frame, because the name of an existing frame, which the document reads, can't be changed.
   */
  #loadAnew(view: DrawnView): void {
    const next = createFrame(view);
    this.#frame.replaceWith(next);
    this.#frame = next;
    this.#load = view.load;
  }
}

function scaleRect({ x, y, width, height }: Rect, factor: number): Rect {
  return { x: x * factor, y: y * factor, width: width * factor, height: height * factor };
}

function createFrame({ name, src, trusted }: DrawnView): HTMLIFrameElement {
  const allow = [
    ...open.map((feature) => `${feature} *`),
    ...guarded.map((feature) => `${feature} ${trusted.join(' ') || "'none'"}`),
  ].join('; ');
  // Not a tab stop of the screen: a page gets the keyboard together with its window.
  const frame = element('iframe', { name, allow, src, tabIndex: -1 });
  frame.setAttribute('sandbox', permitted);
  return frame;
}
