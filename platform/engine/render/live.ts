import type { Box } from '../boxes.ts';
import type { Item, Surface } from './item.ts';
import type { View } from './view.ts';

/**
 * Something that is still going on: a selection under way, handles, a caret, an instrument. It is drawn over the slide and
 * leaves it as it is.
 */
export interface LivePainter {
  /** Everything that it draws lies within, in units of the slide. The view tells how long a pixel is there. */
  boxOf(view: View): Box | undefined;
  /** An object that it shows in place of the picture, as that lies now. */
  itemOf?(id: string): Item | undefined;
  /** Draws in units of the slide what lies in `part`. */
  draw(context: CanvasRenderingContext2D, surface: Surface, view: View, part: Box): void;
}

/** Keeps who draws over the slide, in the order in which they came, and where they have drawn last. */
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

  /** Shows a painter, or shows anew what it draws now. */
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

  /** Where the painters have changed since the last call. */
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

  /** Handles keep their size on the screen, so another view moves everybody. */
  viewChanged(): void {
    for (const painter of this.#painters.keys()) this.#stale.add(painter);
  }

  /** Everybody looks different now. */
  changed(): void {
    this.viewChanged();
    this.#request();
  }
}
