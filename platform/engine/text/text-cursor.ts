/*
 * Paints the editing marks of a text session: selection boxes, the caret and round touch handles.
 * Positions come from the session's layout and the editor's range at the time of painting, so
 * nothing is stored here except whether handles are shown. `handlesOf` is separate from the
 * painting and also names the kind of each handle.
 */
import type { Point } from '#common';
import { paddingOf } from '../kinds/text.ts';
import type { TextRecord } from '../records/index.ts';
import type { Board } from '../render/board.ts';
import { accent, Caret, selectionColor } from '../render/caret.ts';
import { TextHitKind } from '../vocabulary.ts';
import { boxesOf, caretAt } from './layout.ts';
import type { TextSession } from './text-session.ts';

/** In screen pixels. */
const handleRadius = 9;

/** Draws the caret, the selection and its handles over the text that is edited. */
export class TextCursor extends Caret {
  hasHandles = false;
  readonly #session: TextSession;

  constructor(session: TextSession, board: Board) {
    super(board);
    this.#session = session;
    // Has to come after the session is set, because `record` can't be read before that.
    this.refresh();
  }

  protected get record(): TextRecord {
    return this.#session.record;
  }

  protected paint(context: CanvasRenderingContext2D, pixel: number): void {
    const { record, editor, layout } = this.#session;
    const { from, to } = editor.range;
    const padding = paddingOf(record);
    // Layout positions don't include the padding. Those from `handlesOf` don't either.
    context.translate(padding, padding);
    context.fillStyle = selectionColor;
    for (const { left, top, right, bottom } of boxesOf(layout, from, to)) {
      context.fillRect(left, top, right - left, bottom - top);
    }
    if (from === to && this.isOn) {
      const { left, top, bottom } = caretAt(layout, from);
      const thickness = Math.max(2 * pixel, (bottom - top) / 24);
      context.fillStyle = accent;
      context.fillRect(left - thickness / 2, top, thickness, bottom - top);
    }
    if (this.hasHandles) for (const { place } of handlesOf(this.#session, 1 / pixel)) drawHandle(context, place, pixel);
  }
}

/** The touch handles of the selection, each below its end. */
export function handlesOf({ editor, layout }: TextSession, zoom: number): { kind: TextHitKind; place: Point }[] {
  const { from, to } = editor.range;
  // The center lies one radius below the line, so the circle touches its lower edge. At a zoom of
  // 2 the distance is 4.5 units, which is 9 pixels on screen.
  const handle = (kind: TextHitKind, offset: number) => {
    const { left, bottom } = caretAt(layout, offset);
    return { kind, place: { x: left, y: bottom + handleRadius / zoom } };
  };
  // Without a selection both ends coincide, and one handle moves the caret.
  if (from === to) return [handle(TextHitKind.CaretHandle, from)];
  return [handle(TextHitKind.StartHandle, from), handle(TextHitKind.EndHandle, to)];
}

/**
 * Sizes are multiplied by `pixel`, so a handle looks equally large at each zoom.
 */
function drawHandle(context: CanvasRenderingContext2D, { x, y }: Point, pixel: number): void {
  context.fillStyle = accent;
  context.strokeStyle = '#ffffff';
  context.lineWidth = 2 * pixel;
  context.beginPath();
  context.arc(x, y, handleRadius * pixel, 0, 2 * Math.PI);
  context.fill();
  context.stroke();
}
