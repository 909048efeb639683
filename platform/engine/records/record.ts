/**
 * Everything that a board keeps is a record: plain data under an id of its own, which can be stored, sent and compared.
 * Records are never changed in place. A step says what becomes of them (`step.ts`).
 */
export interface BoardRecord {
  /** What it is, which decides on its other fields. */
  readonly kind: string;
  readonly id: string;
}

/**
 * How a thing's own units become those of its slide: x' = a·x + c·y + e and y' = b·x + d·y + f, as in `setTransform` of a
 * canvas. It holds place, size, turn and mirroring in one field, so that of two who move a thing at once one wins whole.
 */
export type Transform = readonly [a: number, b: number, c: number, d: number, e: number, f: number];

/** A colour: "#rrggbb", with two more digits where it lets something through. */
export type Color = string;

/** The MD5 of a file's bytes, in lower case. A record names a file by it, and the bytes lie apart. */
export type FileHash = string;

/** A list that several people may add to at once, each entry under an id of its own. */
export type Entries<Entry> = Readonly<Record<string, Entry>>;

/** The fields that are such lists. A change of the whole field would take away what others put in. */
export const entryFields = ['wipes', 'events', 'timings', 'sounds', 'speech'] as const;
export type EntryField = (typeof entryFields)[number];

/** What all things that lie on a slide have in common. Every field that isn't needed is left out. */
export interface ObjectRecord extends BoardRecord {
  /** The slide that it lies on. */
  readonly slide: string;
  /** A higher one lies over a lower one. Fractions put a thing between two others. */
  readonly order: number;
  /** Without one its own units are those of the slide. */
  readonly transform?: Transform;
  /** The group that it belongs to, which is an object too. */
  readonly group?: string;
  /** What erasers and cuts have taken from it. Nobody's wipe touches another's: each comes and goes on its own. */
  readonly wipes?: Entries<Wipe>;
  /** From 0 (not to be seen) to 1. */
  readonly alpha?: number;
  /** The address that a tap on it opens. */
  readonly link?: string;
  readonly hasShadow?: boolean;
  /** It lies under everything else, and no hand takes it by accident. */
  readonly isBackground?: boolean;
  /** Dragging it leaves it where it is and takes a copy along. */
  readonly dragsACopy?: boolean;
  /** It may not be moved, turned or scaled at all. */
  readonly transformationLocked?: boolean;
  readonly xTranslationLocked?: boolean;
  readonly yTranslationLocked?: boolean;
  readonly rotationLocked?: boolean;
  readonly scaleLocked?: boolean;
  /** Turning it stops at the quarters of a circle. */
  readonly rotationSnappingEnabled?: boolean;
}

/** What one pass of an eraser, or one cut, takes from one object. */
export type Wipe = SweptWipe | CutWipe;

interface WipeBase {
  /** How the wipe's units become the object's own. Left out where they are the same. */
  readonly transform?: Transform;
}

/** Everything under a round eraser that went along a way. */
export interface SweptWipe extends WipeBase {
  /** The corners of the way: x, y, x, y … */
  readonly way: readonly number[];
  readonly radius: number;
}

/** Everything within an outline or, where it `isOutside`, all but that. */
export interface CutWipe extends WipeBase {
  /** x, y, x, y … */
  readonly outline: readonly number[];
  readonly isOutside?: boolean;
}
