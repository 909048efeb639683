import { containsPoint, type Point } from '#common';
import type { ViewFrame } from './view-frame.ts';
import type { WindowFrame } from './window-frame.ts';

/**
 * Forwards pointer moves to windows that let clicks through but want moves. The browser only sends them to the page
 * below, so while such a window exists, every page reports the pointer to the screen.
 */
export class PointerForwarding {
  readonly #windows: () => Iterable<WindowFrame>;
  /** The views below the pointer. Weak, because a window may close while the pointer is over it. */
  readonly #over = new WeakSet<ViewFrame>();
  #watching = false;

  constructor(windows: () => Iterable<WindowFrame>) {
    this.#windows = windows;
  }

  /** To be called when windows have changed. */
  update(): void {
    const watching = [...this.#windows()].some(followsMoves);
    if (watching === this.#watching) return;
    this.#watching = watching;
    for (const window of this.#windows()) {
      for (const view of window.views.values()) view.tell({ tessaro: 'watch-pointer', on: watching });
    }
  }

  started(view: ViewFrame): void {
    if (this.#watching) view.tell({ tessaro: 'watch-pointer', on: true });
  }

  moved(at: Point): void {
    if (!this.#watching) return;
    for (const window of this.#windows()) {
      for (const view of window.views.values()) {
        const place = window.placeOf(view);
        if (followsMoves(window) && containsPoint(place, at)) {
          this.#over.add(view);
          view.tell({ tessaro: 'moved', at: { x: (at.x - place.x) / view.zoom, y: (at.y - place.y) / view.zoom } });
        } else if (this.#over.delete(view) && followsMoves(window)) {
          view.tell({ tessaro: 'moved', at: undefined });
        }
      }
    }
  }
}

function followsMoves(window: WindowFrame): boolean {
  return window.isSeen && window.drawn.traits.clicks === 'through-with-moves';
}
