import { containsPoint, type Point } from '#common';
import type { ViewFrame } from './view-frame.ts';
import type { WindowFrame } from './window-frame.ts';

/**
 * The pointer over windows that let clicks through but follow its moves. The browser tells only the page below of them,
 * so while there is such a window every page reports the pointer, and the screen passes it on.
 */
export class PointerForwarding {
  readonly #windows: () => Iterable<WindowFrame>;
  /** Weak, because windows also close below the pointer. */
  readonly #over = new WeakSet<ViewFrame>();
  #watching = false;

  constructor(windows: () => Iterable<WindowFrame>) {
    this.#windows = windows;
  }

  /** To be called when windows changed. */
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
