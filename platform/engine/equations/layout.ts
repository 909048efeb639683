import type { Box } from '../boxes.ts';
import type { Transform } from '../records/index.ts';
import type { Cursor } from './cursor.ts';

/** All shapes of one colour. */
export interface Outline {
  /** Path in the syntax of SVG and `Path2D`. */
  readonly path: string;
  /** Undefined for the equation's own colour. */
  readonly color: string | undefined;
}

/** Text that the equation font has no letters for. */
export interface Letters {
  readonly text: string;
  readonly isItalic: boolean;
  /** Transform to apply to text in a font size of one em. */
  readonly transform: Transform;
}

/** A typeset equation. Lengths are in em, from the beginning of the first line to the right and down. */
export interface Typeset {
  readonly box: Box;
  readonly outlines: readonly Outline[];
  readonly letters: readonly Letters[];
  /** Boxes of the empty lines, to be drawn as placeholders. */
  readonly empty: readonly Box[];
  readonly lines: readonly LineLayout[];
  /** Set while some letters are still loading; they look different until then. */
  readonly arriving?: Promise<unknown>;
}

export interface LineLayout {
  /** Caret position at the beginning of the line. */
  readonly start: Cursor;
  readonly baseline: number;
  /** Font size of the line. */
  readonly size: number;
  readonly box: Box;
  readonly atoms: readonly Box[];
}
