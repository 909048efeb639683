import type { RichText } from '../text/index.ts';
import type {
  LineInputType,
  LineType,
  PencilHardness,
  PlaceholderType,
  ShapeBorderStyle,
  ShapeEndCapType,
  ShapeType,
} from '../vocabulary.ts';
import type { Color, FileHash, ObjectRecord } from './record.ts';

/**
 * A drawn line, kept as what the hand did. Its outline is worked out when the slide is first shown, so a better brush
 * draws old lines better too, and an eraser never rewrites it.
 */
export interface StrokeRecord extends ObjectRecord {
  readonly kind: 'stroke';
  /**
   * Four numbers for each sample: x, y, milliseconds since the first, and pressure from 0 to 1. A pressure of -1 means that
   * the hand told none: its speed stands in for it.
   */
  readonly samples: readonly number[];
  readonly lineType: LineType;
  readonly color: Color;
  readonly thickness: number;
  readonly hardness: PencilHardness;
  /** The hand that drew. A pen trembles less than a finger or a mouse. */
  readonly input: LineInputType;
  /** The line is a Catmull-Rom spline through the smoothed samples, and no row of arcs. */
  readonly isCatmullRom?: boolean;
}

/** An area filled with colour, as a drawn line or a flood fill surrounds it. */
export interface FillRecord extends ObjectRecord {
  readonly kind: 'fill';
  /** Closed polygons of x, y, x, y …, filled by the nonzero rule: a hole turns the other way than what it lies in. */
  readonly rings: readonly (readonly number[])[];
  readonly color: Color;
}

/** What has a size of its own: from (0, 0) to (width, height) in its own units. Scaling changes these, not the transform. */
export interface SizedRecord extends ObjectRecord {
  readonly width: number;
  readonly height: number;
}

/** How the edge of a shape or a text box looks. */
export interface Border {
  readonly borderColor: Color;
  readonly borderWidth: number;
  readonly borderStyle: ShapeBorderStyle;
}

export interface ShapeRecord extends SizedRecord, Border {
  readonly kind: 'shape';
  readonly shapeType: ShapeType;
  /** Without one the shape is open in the middle. */
  readonly fillColor?: Color;
  readonly endCapA: ShapeEndCapType;
  readonly endCapB: ShapeEndCapType;
  /** The corners of a freeform, a chain of lines or of curves: x, y, x, y … within width and height. */
  readonly points?: readonly number[];
}

/** A text block or, with a paper of its own colour under it, a sticky note. */
export interface TextRecord extends SizedRecord {
  readonly kind: 'text';
  /** Lines are broken at the width. The height is what they need, and is written with them: nobody must lay them out to know it. */
  readonly text: RichText;
  readonly isStickyNote?: boolean;
  readonly backgroundColor?: Color;
  readonly hasBorder?: boolean;
}

/** An equation in the notation of TeX. */
export interface EquationRecord extends SizedRecord {
  readonly kind: 'equation';
  readonly tex: string;
  readonly color: Color;
}

export interface PictureRecord extends SizedRecord {
  readonly kind: 'picture';
  readonly file: FileHash;
  /** The part of the picture that shows, in shares of it from 0 to 1. Left out where all of it does. */
  readonly crop?: readonly [left: number, top: number, right: number, bottom: number];
}

/** One page of a document. */
export interface DocumentRecord extends SizedRecord {
  readonly kind: 'document';
  readonly file: FileHash;
  /** From 0. */
  readonly page: number;
}

/** A sound or a film, with its controls. */
export interface MediaRecord extends SizedRecord {
  readonly kind: 'sound' | 'film';
  readonly file: FileHash;
  readonly isLooping?: boolean;
  /** How loud a sound is from its beginning to its end, from 0 to 1. */
  readonly waveform?: readonly number[];
}

/** Live pictures of somebody's camera. The pictures themselves are never kept. */
export interface CameraRecord extends SizedRecord {
  readonly kind: 'camera';
  /** Whose camera it shows at once. Empty where it waits until somebody wants that. */
  readonly client: string;
}

/** An empty frame that waits for something to be put there. */
export interface PlaceholderRecord extends SizedRecord {
  readonly kind: 'placeholder';
  readonly accepts: PlaceholderType;
}

/** Things that are selected and moved as one: those whose `group` names it. It draws nothing itself. */
export interface GroupRecord extends ObjectRecord {
  readonly kind: 'group';
}

/** A ruler, set square, protractor or compass that lies on the board. */
export interface InstrumentRecord extends SizedRecord {
  readonly kind: 'instrument';
  readonly instrument: 'ruler' | 'setSquare' | 'halfProtractor' | 'fullProtractor' | 'compass';
  readonly color?: Color;
}

export type AnyObjectRecord =
  | StrokeRecord
  | FillRecord
  | ShapeRecord
  | TextRecord
  | EquationRecord
  | PictureRecord
  | DocumentRecord
  | MediaRecord
  | CameraRecord
  | PlaceholderRecord
  | GroupRecord
  | InstrumentRecord;
