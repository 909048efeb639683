import type { Change, Slide, WhiteboardDocument } from './document/document.ts';
import { EraserStroke } from './ink/eraser-stroke.ts';
import type { InkStroke } from './ink/ink-stroke.ts';
import type { Board } from './render/board.ts';

/** What strokes are drawn on and end up in. */
interface Surroundings {
  board: Board;
  document: WhiteboardDocument;
  /** Runs the changes of one gesture. */
  run(changes: readonly Change[]): void;
  slide(): Slide;
  /** The first stroke has begun, or the last has ended. */
  changed(): void;
}

/** The strokes that are under hands, told apart by the id of their gesture. Only a finished one reaches the document. */
export class Strokes {
  readonly #running = new Map<string, InkStroke | EraserStroke>();
  readonly #around: Surroundings;

  constructor(around: Surroundings) {
    this.#around = around;
  }

  get areRunning(): boolean {
    return this.#running.size > 0;
  }

  begin(id: string, stroke: InkStroke | EraserStroke): void {
    if (this.#running.has(id)) return;
    this.#running.set(id, stroke);
    this.#around.board.begin(stroke);
    if (this.#running.size === 1) this.#around.changed();
  }

  get(id: string): InkStroke | EraserStroke | undefined {
    return this.#running.get(id);
  }

  /** The stroke becomes part of the slide. */
  end(id: string): void {
    const stroke = this.#take(id);
    if (!stroke) return;
    const { document, slide, run } = this.#around;
    if (stroke instanceof EraserStroke) run(erased(slide(), stroke, document.topOrder));
    else run([{ type: 'add', slide: slide().id, object: stroke.finish(crypto.randomUUID(), document.topOrder + 1) }]);
  }

  cancel(id: string): void {
    this.#take(id);
  }

  endAll(): void {
    for (const id of [...this.#running.keys()]) this.end(id);
  }

  #take(id: string): InkStroke | EraserStroke | undefined {
    const stroke = this.#running.get(id);
    if (!stroke) return;
    this.#running.delete(id);
    this.#around.board.end(stroke);
    if (this.#running.size === 0) this.#around.changed();
    return stroke;
  }
}

function erased(slide: Slide, stroke: EraserStroke, topOrder: number): Change[] {
  stroke.advance(topOrder);
  return slide.objects.flatMap((object): Change[] => {
    const left = stroke.leftOf(object);
    if (left === object) return [];
    if (!left) return [{ type: 'remove', object: object.id }];
    return [{ type: 'change', object: object.id, values: { area: left.area, core: left.core } }];
  });
}
