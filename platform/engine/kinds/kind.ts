import type { Point } from '#common';
import type { Box } from '../boxes.ts';
import type { Grain } from '../ink/grain.ts';
import type { Inked } from '../ink/remains.ts';
import type { PictureState, ShownPicture } from '../pictures/pictures.ts';
import type { PageLink } from '../pictures/source.ts';
import type { ObjectRecord } from '../records/index.ts';
import type { WhiteboardObjectType } from '../vocabulary.ts';

/** What a kind may use while it draws. */
export interface Drawing {
  /** The paper that pencils rub over. */
  readonly grain: Grain;
  /** What erasers and cuts have left, of a kind that has an `areaOf`. Of others nothing else shows anyway. */
  readonly left: Inked;
  /** Pixels to one of the object's own units: enough to choose a sharp picture, or to leave out what no eye sees. */
  readonly scale: number;
  /** Draws what a file shows over the object, as sharp as it's there by now. It is drawn again once there is more. */
  show(context: CanvasRenderingContext2D, picture: ShownPicture): PictureState;
  /** The addresses that the page of a document names, once it is shown. */
  links(picture: ShownPicture): readonly PageLink[];
  /** Draws the object again soon: something that it shows, as a font or a film, has got ready or gone on. */
  again(): void;
}

/**
 * What the engine must know of a kind of object, and all that it knows. Everything is in the object's own units: its
 * transform, what was wiped from it, its `alpha` and its shadow are the engine's business. Records never change, so what
 * takes long to work out is kept in a `WeakMap` under the record or one of its fields.
 */
export interface Kind<Record extends ObjectRecord = ObjectRecord> {
  readonly kind: Record['kind'];
  /** What scripts are told that it is. */
  readonly type: WhiteboardObjectType;
  /** Everything that it draws lies within. Asked for every object of a slide before the first is drawn: answer quickly. */
  boundsOf(record: Record): Box;
  /**
   * The area that it covers, the same object each time. An eraser cuts it exactly and `draw` gets what is left. Without one
   * the bounds stand for it.
   */
  areaOf?(record: Record): Inked;
  /** Whether a place lies on it, or no further from it than `reach`. Left out where its area says so. */
  hits?(record: Record, at: Point, reach: number): boolean;
  /** The context's units are the object's own. Its `globalAlpha` is set already. */
  draw(context: CanvasRenderingContext2D, record: Record, drawing: Drawing): void;
  /**
   * Resolves once `draw` shows all that it will: its font is there, its page, the frame of its film. Whoever draws an object
   * only once waits for it. Left out where `show` brings whatever must be loaded.
   */
  ready?(record: Record): Promise<void>;
  /**
   * The fields that change when it is made so many times as wide and high, measured from its own origin. Left out where it
   * is stretched with all that it shows.
   */
  resize?(record: Record, scaleX: number, scaleY: number): Partial<Record>;
  /** A tap at a place of it. Answers whether there was a button that it draws: then the tap has done its work. */
  press?(record: Record, at: Point): boolean;
  /** The smallest width and height in its own units that a hand may give it. */
  readonly smallest?: number;
  /** The address that a tap at a place opens, besides the object's own `link`. */
  linkAt?(record: Record, at: Point, drawing: Pick<Drawing, 'links'>): string | undefined;
  /** For the clipboard. */
  plainText?(record: Record): string;
  richText?(record: Record): string;
}
