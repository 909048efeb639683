import type { Box } from '../boxes.ts';
import type { Item, Surface } from './item.ts';
import type { View } from './view.ts';

/**
 * Draws something temporary over the slide, without changing it: a selection in progress, handles, a caret or an
 * instrument.
 */
export interface LivePainter {
  /** Contains everything that is drawn, in slide units. The view tells how long a pixel is in them. */
  boxOf(view: View): Box | undefined;
  /** The current item of an object that the painter shows in place of the picture. */
  itemOf?(id: string): Item | undefined;
  /** Draws everything that lies in `part`, in slide units. */
  draw(context: CanvasRenderingContext2D, surface: Surface, view: View, part: Box): void;
}

/** The painters over the slide in their order, and where each has last drawn. */
export class LiveLayer {
  readonly #painters = new Map<LivePainter, Box | undefined>();
  readonly #stale = new Set<LivePainter>();
  readonly #damaged: Box[] = [];
  readonly #request: () => void;

  constructor(request: () => void) {
    this.#request = request;
  }

  get painters(): Iterable<LivePainter> {
    return this.#painters.keys();
  }

  /** Shows a painter, or repaints it. */
  show(painter: LivePainter): void {
    if (!this.#painters.has(painter)) this.#painters.set(painter, undefined);
    this.#stale.add(painter);
    this.#request();
  }

  hide(painter: LivePainter): void {
    const box = this.#painters.get(painter);
    if (box) this.#damaged.push(box);
    this.#painters.delete(painter);
    this.#stale.delete(painter);
    this.#request();
  }

  /** The parts in which painters have changed since the last call. */
  takeDamage(view: View): Box[] {
    const damaged = this.#damaged.splice(0);
    for (const painter of this.#stale) {
      const last = this.#painters.get(painter);
      const box = painter.boxOf(view);
      this.#painters.set(painter, box);
      if (last) damaged.push(last);
      if (box) damaged.push(box);
    }
    this.#stale.clear();
    return damaged;
  }

  /** Marks all painters as changed, because handles keep their size on the screen at any zoom. */
  viewChanged(): void {
    for (const painter of this.#painters.keys()) this.#stale.add(painter);
  }

  /** Repaints all painters. */
  changed(): void {
    this.viewChanged();
    this.#request();
  }
}
