/**
 * Everything on a board is a record: plain data with an id of its own, which can be stored, sent and compared. Records
 * are never changed in place, but only by steps (`step.ts`).
 */
export interface BoardRecord {
  /** Decides which other fields the record has. */
  readonly kind: string;
  readonly id: string;
}

/**
 * Converts an object's own units to those of its slide: x' = a·x + c·y + e and y' = b·x + d·y + f, as in `setTransform`
 * of a canvas. Position, size, rotation and mirroring are a single field, so that if two users move an object at once,
 * one result wins as a whole.
 */
export type Transform = readonly [a: number, b: number, c: number, d: number, e: number, f: number];

/** "#rrggbb", or "#rrggbbaa" if the colour is translucent. */
export type Color = string;

/** The MD5 of a file's bytes, in lower case. Records refer to a file by it, and the bytes are stored separately. */
export type FileHash = string;

/** A list that several users can add to at once, because each entry has an id of its own. */
export type Entries<Entry> = Readonly<Record<string, Entry>>;

/**
 * The fields that are such lists. They are changed entry by entry: setting the whole field would remove what others
 * have added.
 */
export const entryFields = ['wipes', 'events', 'timings', 'sounds', 'speech'] as const;
export type EntryField = (typeof entryFields)[number];

/** Base of all objects on a slide. Fields that aren't needed are left out. */
export interface ObjectRecord extends BoardRecord {
  /** Id of the slide that the object is on. */
  readonly slide: string;
  /** Higher objects cover lower ones. Fractions put an object between two others. */
  readonly order: number;
  /** Left out if the object's own units are those of the slide. */
  readonly transform?: Transform;
  /** Id of the object's group, which is an object too. */
  readonly group?: string;
  /** What erasers and cuts have removed. Each wipe can be added and undone without changing those of other users. */
  readonly wipes?: Entries<Wipe>;
  /** Opacity from 0 (invisible) to 1. */
  readonly alpha?: number;
  /** The address that a tap on the object opens. */
  readonly link?: string;
  readonly hasShadow?: boolean;
  /** Whether the object lies below everything else, and is never selected by accident. */
  readonly isBackground?: boolean;
  /** Whether dragging moves a copy, and leaves the object where it is. */
  readonly dragsACopy?: boolean;
  /** Whether the object can't be moved, rotated or scaled at all. */
  readonly transformationLocked?: boolean;
  readonly xTranslationLocked?: boolean;
  readonly yTranslationLocked?: boolean;
  readonly rotationLocked?: boolean;
  readonly scaleLocked?: boolean;
  /** Whether rotation snaps to quarter turns. */
  readonly rotationSnappingEnabled?: boolean;
}

/** What one stroke of an eraser, or one cut, removes from one object. */
export type Wipe = SweptWipe | CutWipe;

interface WipeBase {
  /** Converts the wipe's units to those of the object. Left out if they are the same. */
  readonly transform?: Transform;
}

/** Removes everything along the path of a round eraser. */
export interface SweptWipe extends WipeBase {
  /** The corners of the path: x, y, x, y … */
  readonly way: readonly number[];
  readonly radius: number;
}

/** Removes everything inside an outline or, with `isOutside`, everything else. */
export interface CutWipe extends WipeBase {
  /** The corners of the outline: x, y, x, y … */
  readonly outline: readonly number[];
  readonly isOutside?: boolean;
}
