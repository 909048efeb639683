import type { Point } from '#common';
import type { Box } from '../boxes.ts';
import { paddingOf } from '../kinds/text.ts';
import type { Board } from '../render/board.ts';
import type { LivePainter } from '../render/live.ts';
import type { View } from '../render/view.ts';
import { boxThrough, identity } from '../transform.ts';
import { TextHitKind } from '../vocabulary.ts';
import { boxesOf, caretAt } from './layout.ts';
import type { TextSession } from './text-session.ts';

/** How long (milliseconds) the caret shows, and how long it doesn't. */
const blinkTime = 530;

const accent = '#2f74d0';
const selectionColor = 'rgb(47 116 208 / 28%)';
/** In pixels of the screen. */
const handleRadius = 9;
const frameMargin = 24;

/** Draws the caret, the selection and its handles over the text that is edited. */
export class TextCursor implements LivePainter {
  hasHandles = false;
  readonly #session: TextSession;
  readonly #board: Board;
  #timer: ReturnType<typeof setInterval> | undefined;
  #isCaretOn = true;

  constructor(session: TextSession, board: Board) {
    this.#session = session;
    this.#board = board;
    this.refresh();
  }

  /** The caret shows at once where it has come to. */
  refresh(): void {
    clearInterval(this.#timer);
    this.#isCaretOn = true;
    this.#board.live.show(this);
    this.#timer = setInterval(() => {
      this.#isCaretOn = !this.#isCaretOn;
      this.#board.live.show(this);
    }, blinkTime);
  }

  destroy(): void {
    clearInterval(this.#timer);
    this.#board.live.hide(this);
  }

  boxOf({ zoom }: View): Box {
    const { width, height, transform } = this.#session.record;
    const box = boxThrough(transform, { left: 0, top: 0, right: width, bottom: height });
    const margin = frameMargin / zoom;
    return {
      left: box.left - margin,
      top: box.top - margin,
      right: box.right + margin,
      bottom: box.bottom + margin,
    };
  }

  draw(context: CanvasRenderingContext2D, _surface: unknown, { zoom }: View): void {
    const { record, editor, layout } = this.#session;
    const { from, to } = editor.range;
    const padding = paddingOf(record);
    context.save();
    context.transform(...(record.transform ?? identity));
    context.strokeStyle = accent;
    context.lineWidth = 1 / zoom;
    context.strokeRect(0, 0, record.width, record.height);
    context.translate(padding, padding);
    context.fillStyle = selectionColor;
    for (const { left, top, right, bottom } of boxesOf(layout, from, to)) {
      context.fillRect(left, top, right - left, bottom - top);
    }
    if (from === to && this.#isCaretOn) {
      const { left, top, bottom } = caretAt(layout, from);
      const thickness = Math.max(2 / zoom, (bottom - top) / 24);
      context.fillStyle = accent;
      context.fillRect(left - thickness / 2, top, thickness, bottom - top);
    }
    if (this.hasHandles) for (const { place } of handlesOf(this.#session, zoom)) drawHandle(context, place, 1 / zoom);
    context.restore();
  }
}

/** Where fingers take the selection, each below its end of it. */
export function handlesOf({ editor, layout }: TextSession, zoom: number): { kind: TextHitKind; place: Point }[] {
  const { from, to } = editor.range;
  const handle = (kind: TextHitKind, offset: number) => {
    const { left, bottom } = caretAt(layout, offset);
    return { kind, place: { x: left, y: bottom + handleRadius / zoom } };
  };
  if (from === to) return [handle(TextHitKind.CaretHandle, from)];
  return [handle(TextHitKind.StartHandle, from), handle(TextHitKind.EndHandle, to)];
}

function drawHandle(context: CanvasRenderingContext2D, { x, y }: Point, pixel: number): void {
  context.fillStyle = accent;
  context.strokeStyle = '#ffffff';
  context.lineWidth = 2 * pixel;
  context.beginPath();
  context.arc(x, y, handleRadius * pixel, 0, 2 * Math.PI);
  context.fill();
  context.stroke();
}
