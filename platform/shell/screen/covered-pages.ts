import { overlaps, type Rect } from '#common';
import type { ViewFrame } from './view-frame.ts';
import type { WindowFrame } from './window-frame.ts';

/**
 * Tells each page what lies in front of it. While one finger is on a page, the browser also sends it the fingers that
 * press there.
 */
export class CoveredPages {
  /** The last message to each document. */
  readonly #told = new WeakMap<ViewFrame, string>();

  /** Called when a view has a new document, which knows nothing yet. */
  started(view: ViewFrame): void {
    this.#told.delete(view);
  }

  /** `stack` is everything that takes presses, the lowest first. */
  update(stack: readonly (WindowFrame | Rect)[]): void {
    const inFront: Rect[] = [];
    for (const each of stack.toReversed()) {
      if (!('views' in each)) {
        inFront.push(each);
        continue;
      }
      const views = each.drawn.views.filter(({ visible }) => visible).flatMap(({ id }) => each.views.get(id) ?? []);
      for (const view of views.toReversed()) {
        const place = each.placeOf(view);
        this.#tell(view, place, inFront);
        inFront.push(place);
      }
      inFront.push(each.drawn.bounds);
    }
  }

  #tell(view: ViewFrame, place: Rect, inFront: readonly Rect[]): void {
    const by = inFront
      .filter((rect) => overlaps(rect, place))
      .map(({ x, y, width, height }) => ({
        x: (x - place.x) / view.zoom,
        y: (y - place.y) / view.zoom,
        width: width / view.zoom,
        height: height / view.zoom,
      }));
    const text = JSON.stringify(by);
    if (text === (this.#told.get(view) ?? '[]')) return;
    this.#told.set(view, text);
    view.tell({ tessaro: 'covered', by });
  }
}
