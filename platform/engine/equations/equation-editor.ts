import type { Point } from '#common';
import type { Enumeration } from '../api/handle.ts';
import { WritingHandle } from '../api/writing-handle.ts';
import { expandBox } from '../boxes.ts';
import { freePlace, placeBeside } from '../editing/free-place.ts';
import type { EquationRecord } from '../records/index.ts';
import { move } from '../transform.ts';
import { EquationAction, type EquationStructure } from '../vocabulary.ts';
import { caretBox } from './carets.ts';
import { type ArrowDirection, lineAt, moved, withOffset } from './cursor.ts';
import {
  clear,
  deleteBackward,
  deleteForward,
  type EditedEquation,
  insertEquation,
  newLine,
  selectedOf,
} from './editing.ts';
import { toEquation } from './equation.ts';
import { EquationSession } from './equation-session.ts';
import { readTex } from './read-tex.ts';
import { extend, selectLine } from './selecting.ts';
import { build, completeName, type } from './typing.ts';
import { writeTex } from './write-tex.ts';

/** Font size of a new equation, and the approximate size of an empty one (slide units). */
const newEm = 56;
const newSize = { width: 57, height: 62 };

/** Space to look for when placing a new equation: the usual width, and the usual growth up and down. */
const defaultWidth = 300;
const defaultGrowth = 28;

const ways: Readonly<Partial<Record<EquationAction, ArrowDirection>>> = {
  [EquationAction.MoveCursorLeft]: 'left',
  [EquationAction.MoveCursorRight]: 'right',
  [EquationAction.MoveCursorUp]: 'up',
  [EquationAction.MoveCursorDown]: 'down',
};

const edits: Readonly<Partial<Record<EquationAction, (written: EditedEquation) => EditedEquation>>> = {
  [EquationAction.DeleteBackward]: deleteBackward,
  [EquationAction.NewLine]: (written) => completeName(written) ?? newLine(written),
  [EquationAction.Clear]: clear,
  [EquationAction.DeleteForward]: deleteForward,
  [EquationAction.MoveCursorToStart]: ({ equation, cursor }) => ({ equation, cursor: withOffset(cursor, 0) }),
  [EquationAction.MoveCursorToEnd]: ({ equation, cursor }) => ({
    equation,
    cursor: withOffset(cursor, lineAt(equation, cursor).length),
  }),
  [EquationAction.SelectLeft]: (written) => extend(written, -1),
  [EquationAction.SelectRight]: (written) => extend(written, 1),
  [EquationAction.SelectLine]: selectLine,
};

/** Edits the equations of a project. */
export class EquationEditor extends WritingHandle<EquationRecord, EquationSession> {
  protected readonly kind = 'equation';

  /** The selection as TeX. */
  selectedTex(id: string): string {
    const { session } = this;
    return session?.id === id ? writeTex(toEquation(selectedOf(session.written))) : '';
  }

  /** Inserts a typed character, or TeX. Returns whether the equation is being edited. */
  insertSymbol(id: string, symbol: string): boolean {
    const isKey = [...symbol].length === 1;
    const change = (written: EditedEquation) =>
      isKey ? type(written, symbol) : insertEquation(written, readTex(symbol));
    return this.#write(id, change, /^[\p{L}\p{Nd}.,]$/u.test(symbol));
  }

  insertStructure(id: string, { value }: Enumeration<EquationStructure>): boolean {
    return this.#write(id, (written) => build(written, value));
  }

  performAction(id: string, { value }: Enumeration<EquationAction>): boolean {
    const way = ways[value];
    if (way) return this.#write(id, (written) => this.#moved(written, way));
    return this.#write(id, edits[value] ?? ((written) => written));
  }

  /**
   * Adds an empty equation around a point, or without one in free space near the middle of the view. `step` is its undo
   * step, which also includes the first typed symbols.
   */
  add(middle: Point | undefined, isActive: boolean, step?: string): void {
    const { document, slides, scene, board } = this.project;
    const { width, height } = newSize;
    const { x, y } = middle ?? board.middle;
    const [left, top] = [x - width / 2, y - height / 2];
    const transform = move(left, top);
    const box = expandBox({ left, top, right: left + defaultWidth, bottom: top + height }, defaultGrowth);
    const record: EquationRecord = {
      kind: 'equation',
      id: crypto.randomUUID(),
      slide: slides.currentId,
      order: document.topOrder + 1,
      tex: '',
      color: '#000000',
      ...newSize,
      transform: middle
        ? freePlace(scene, transform)
        : placeBeside(this.project, { kind: 'equation', transform, ...newSize }, { box }),
    };
    this.put(record, isActive, step);
  }

  protected open(record: EquationRecord, made: string | undefined): EquationSession {
    return new EquationSession(this.project, record, made === undefined ? undefined : { step: made, em: newEm });
  }

  protected override opened(session: EquationSession): void {
    session.begin();
  }

  #write(id: string, change: (written: EditedEquation) => EditedEquation, goesOn = false): boolean {
    const { session } = this;
    if (session?.id !== id) return false;
    session.write(change(session.written), goesOn);
    return true;
  }

  #moved({ equation, cursor }: EditedEquation, way: ArrowDirection): EditedEquation {
    const typeset = this.session?.typeset;
    const placeOf = typeset && ((place: EditedEquation['cursor']) => caretBox(typeset, place).left);
    return { equation, cursor: moved(equation, cursor, way, placeOf) };
  }
}
