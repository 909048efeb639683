import type { Point } from '#common';
import { around } from '../boxes.ts';
import { type Enumeration, Handle } from '../door/handle.ts';
import { freePlace, wayToRoom } from '../free-place.ts';
import type { Project } from '../project.ts';
import type { EquationRecord } from '../records/index.ts';
import { move } from '../transform.ts';
import { EquationAction, type EquationStructure } from '../vocabulary.ts';
import { caretBox } from './carets.ts';
import { lineAt, moved, type Way, withOffset } from './cursor.ts';
import { clear, deleteBackward, deleteForward, insertEquation, newLine, selectedOf, type Written } from './editing.ts';
import { toEquation } from './equation.ts';
import { EquationSession } from './equation-session.ts';
import { readTex } from './read-tex.ts';
import { extend, selectLine } from './selecting.ts';
import { build, completeName, type } from './typing.ts';
import { writeTex } from './write-tex.ts';

/** The tool that takes the typing for the equation in focus. */
export interface EquationFocus {
  setFocused(isFocused: boolean): void;
}

/** How large the letters of a new equation are (units of the slide), and how large an empty one is about. */
const newEm = 56;
const newSize = { width: 57, height: 62 };

/** Most equations become about so wide, and grow so far up and down. */
const usualWidth = 300;
const usualGrowth = 28;

const ways: Readonly<Partial<Record<EquationAction, Way>>> = {
  [EquationAction.MoveCursorLeft]: 'left',
  [EquationAction.MoveCursorRight]: 'right',
  [EquationAction.MoveCursorUp]: 'up',
  [EquationAction.MoveCursorDown]: 'down',
};

const edits: Readonly<Partial<Record<EquationAction, (written: Written) => Written>>> = {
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

/** The equations of a project: which one is in focus, and what is written there. */
export class EquationEditor extends Handle {
  readonly #project: Project;
  #session: EquationSession | undefined;
  #focus: EquationFocus | undefined;
  /** What an equation does last changes the board, but brings it no new focus. */
  #isLeaving = false;
  /** The step that puts a new equation on the board, while it does. */
  #made: string | undefined;

  constructor(project: Project) {
    super();
    this.#project = project;
  }

  /** The equation in focus. */
  get session(): EquationSession | undefined {
    return this.#session;
  }

  /** What is selected, in the notation of TeX. */
  selectedTex(id: string): string {
    const session = this.#session;
    return session?.id === id ? writeTex(toEquation(selectedOf(session.written))) : '';
  }

  /** A sign as a key writes it, or anything in the notation of TeX. Answers whether the equation is being edited. */
  insertSymbol(id: string, symbol: string): boolean {
    const isKey = [...symbol].length === 1;
    const change = (written: Written) => (isKey ? type(written, symbol) : insertEquation(written, readTex(symbol)));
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

  /** Puts an empty equation around a place, or below what lies there. */
  add({ x, y }: Point, isActive: boolean): void {
    const { document, slides, selection, scene } = this.#project;
    const { width, height } = newSize;
    const [left, top] = [x - width / 2, y - height / 2];
    const box = { left, top, right: left + usualWidth, bottom: top + height };
    const way = wayToRoom(this.#project, around(box, usualGrowth));
    const record: EquationRecord = {
      kind: 'equation',
      id: crypto.randomUUID(),
      slide: slides.currentId,
      order: document.topOrder + 1,
      tex: '',
      color: '#000000',
      ...newSize,
      transform: freePlace(scene, move(left, top + way)),
    };
    this.#made = crypto.randomUUID();
    this.#project.run([{ type: 'put', record }], this.#made);
    if (isActive) selection.activate(record.id);
    else selection.select([record.id]);
    this.#made = undefined;
  }

  /** The tool is on, or off again. */
  setFocus(focus: EquationFocus | undefined): void {
    this.#leave();
    this.#focus = focus;
    this.refresh();
  }

  /** Gives the focus to the equation that is active now. */
  refresh(): void {
    if (this.#isLeaving) return;
    const active = this.#project.selection.active?.record;
    const isOffered = this.#focus && !this.#project.isReadonly && active?.kind === 'equation';
    const next = isOffered ? (active as EquationRecord) : undefined;
    if (next?.id !== this.#session?.id) {
      this.#leave();
      if (next) {
        const made = this.#made === undefined ? undefined : { step: this.#made, em: newEm };
        this.#session = new EquationSession(this.#project, next, made);
        this.#focus?.setFocused(true);
        this.#session.begin();
      }
    }
    this.#session?.refresh();
  }

  protected override released(): void {
    this.#leave();
  }

  /** The tool must hear that an equation has lost the focus before another one gets it. */
  #leave(): void {
    const session = this.#session;
    if (!session) return;
    this.#focus?.setFocused(false);
    this.#session = undefined;
    this.#isLeaving = true;
    session.end();
    this.#isLeaving = false;
  }

  #write(id: string, change: (written: Written) => Written, goesOn = false): boolean {
    const session = this.#session;
    if (session?.id !== id) return false;
    session.write(change(session.written), goesOn);
    return true;
  }

  #moved({ equation, cursor }: Written, way: Way): Written {
    const typeset = this.#session?.typeset;
    const placeOf = typeset && ((place: Written['cursor']) => caretBox(typeset, place).left);
    return { equation, cursor: moved(equation, cursor, way, placeOf) };
  }
}
