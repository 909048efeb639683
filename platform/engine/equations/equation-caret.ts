import type { Box } from '../boxes.ts';
import { emOf, margin } from '../kinds/equation.ts';
import type { EquationRecord } from '../records/index.ts';
import type { Board } from '../render/board.ts';
import { accent, Caret, selectionColor } from '../render/caret.ts';
import { caretBox, selectionBox } from './carets.ts';
import { rangeOf } from './editing.ts';
import type { EquationSession } from './equation-session.ts';

/** Draws the caret or the selection over an equation. */
export class EquationCaret extends Caret {
  readonly #session: EquationSession;

  constructor(session: EquationSession, board: Board) {
    super(board);
    this.#session = session;
  }

  protected get record(): EquationRecord {
    return this.#session.record;
  }

  protected paint(context: CanvasRenderingContext2D, pixel: number): void {
    const { record, typeset, written } = this.#session;
    if (!typeset) return;
    const em = emOf(record, typeset);
    const { from, to } = rangeOf(written);
    context.scale(em, em);
    context.translate(margin - typeset.box.left, margin - typeset.box.top);
    if (from !== to) fill(context, selectionBox(typeset, written.cursor, from, to), selectionColor);
    else if (this.isOn) {
      const { left, top, bottom } = caretBox(typeset, written.cursor);
      const half = Math.max((2 * pixel) / em, 0.045) / 2;
      fill(context, { left: left - half, top, right: left + half, bottom }, accent);
    }
  }
}

function fill(context: CanvasRenderingContext2D, { left, top, right, bottom }: Box, color: string): void {
  context.fillStyle = color;
  context.fillRect(left, top, right - left, bottom - top);
}
