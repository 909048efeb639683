import type { Box } from '../boxes.ts';
import { themeColor } from '../theme.ts';
import type { Board } from './board.ts';
import type { LivePainter } from './live.ts';
import type { View } from './view.ts';

/** Lines across the canvas that show with what a dragged object is aligned. */
export class SnapGuide implements LivePainter {
  /** Positions of the lines on the axis. */
  places: readonly number[] = [];
  readonly #board: Pick<Board, 'size'>;
  readonly #axis: 'x' | 'y';

  constructor(board: Pick<Board, 'size'>, axis: 'x' | 'y') {
    this.#board = board;
    this.#axis = axis;
  }

  boxOf({ x, y, zoom }: View): Box | undefined {
    if (this.places.length === 0) return undefined;
    const { width, height } = this.#board.size;
    const [from, to] = [Math.min(...this.places) - 1 / zoom, Math.max(...this.places) + 1 / zoom];
    return this.#axis === 'x'
      ? { left: from, right: to, top: y, bottom: y + height / zoom }
      : { left: x, right: x + width / zoom, top: from, bottom: to };
  }

  draw(context: CanvasRenderingContext2D, _surface: unknown, view: View): void {
    const box = this.boxOf(view);
    if (!box) return;
    context.strokeStyle = themeColor('snapGuideColor');
    context.lineWidth = 1 / view.zoom;
    context.beginPath();
    for (const place of this.places) {
      const isUpright = this.#axis === 'x';
      context.moveTo(isUpright ? place : box.left, isUpright ? box.top : place);
      context.lineTo(isUpright ? place : box.right, isUpright ? box.bottom : place);
    }
    context.stroke();
  }
}
