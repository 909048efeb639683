import type { Box } from '../boxes.ts';
import type { Transform } from '../records/index.ts';
import type { Cursor } from './cursor.ts';

/** All shapes of one colour. */
export interface Outline {
  /** As SVG and `Path2D` write it. */
  readonly path: string;
  /** Of what isn't in the equation's own colour. */
  readonly color: string | undefined;
}

/** Letters that the font of equations hasn't got. */
export interface Letters {
  readonly text: string;
  readonly isItalic: boolean;
  /** From a font that is one em large. */
  readonly transform: Transform;
}

/** An equation as it is seen. Lengths are in em, and count from the beginning of its first line to the right and down. */
export interface Typeset {
  readonly box: Box;
  readonly outlines: readonly Outline[];
  readonly letters: readonly Letters[];
  /** The places that wait for something. */
  readonly empty: readonly Box[];
  readonly lines: readonly LineLayout[];
  /** Some of its letters come later, and look otherwise until then. */
  readonly arriving?: Promise<unknown>;
}

export interface LineLayout {
  /** Leads to the beginning of the line. */
  readonly start: Cursor;
  readonly baseline: number;
  /** How large its letters are. */
  readonly size: number;
  readonly box: Box;
  readonly atoms: readonly Box[];
}
