import { type Box, expandBox } from '../boxes.ts';
import type { SizedRecord } from '../records/index.ts';
import { identity, transformBox } from '../transform.ts';
import type { Board } from './board.ts';
import type { LivePainter } from './live.ts';
import type { View } from './view.ts';

/** How long a blinking caret is shown, and then hidden. */
const blinkTime = 530;

export const accent = '#2f74d0';
export const selectionColor = 'rgb(47 116 208 / 28%)';

/** How far a caret, its frame and handles can extend beyond the object (screen pixels). */
const reach = 24;

/** Draws a blinking caret, and a frame, over the object that is edited. */
export abstract class Caret implements LivePainter {
  protected isOn = true;
  readonly #board: Board;
  #timer: ReturnType<typeof setInterval> | undefined;

  constructor(board: Board) {
    this.#board = board;
  }

  protected abstract readonly record: SizedRecord;

  /** Draws in the object's own units. `pixel` is the length of a screen pixel in them. */
  protected abstract paint(context: CanvasRenderingContext2D, pixel: number): void;

  /** Shows the caret at its new position at once, and restarts the blinking. */
  refresh(): void {
    clearInterval(this.#timer);
    this.isOn = true;
    this.#board.live.show(this);
    this.#timer = setInterval(() => {
      this.isOn = !this.isOn;
      this.#board.live.show(this);
    }, blinkTime);
  }

  destroy(): void {
    clearInterval(this.#timer);
    this.#board.live.hide(this);
  }

  boxOf({ zoom }: View): Box {
    const { width, height, transform } = this.record;
    return expandBox(transformBox(transform, { left: 0, top: 0, right: width, bottom: height }), reach / zoom);
  }

  draw(context: CanvasRenderingContext2D, _surface: unknown, { zoom }: View): void {
    const { width, height, transform } = this.record;
    context.save();
    context.transform(...(transform ?? identity));
    context.strokeStyle = accent;
    context.lineWidth = 1 / zoom;
    context.strokeRect(0, 0, width, height);
    this.paint(context, 1 / zoom);
    context.restore();
  }
}
