import type { Point, Size } from '#common';
import type { DocumentImportMode, ImportFit } from '../vocabulary.ts';
import type { ImporterOptions } from './importer.ts';

/** Locks of an imported object. */
export interface ImportLockOptions {
  transformationLocked: boolean;
  xTranslationLocked: boolean;
  yTranslationLocked: boolean;
  rotationLocked: boolean;
  scaleLocked: boolean;
  rotationSnappingEnabled: boolean;
}

export interface IncomingFile extends ImporterOptions {
  readonly name: string;
  readonly bytes: Uint8Array<ArrayBuffer>;
  readonly fit: ImportFit;
  readonly lockOptions?: ImportLockOptions;
  /** Position for the middle of the object. */
  readonly modelCenter?: Point;
  readonly maxSize?: Size;
  readonly isForNewSlide: boolean;
  /** How the pages of a document are arranged. */
  readonly mode?: DocumentImportMode;
  /**
   * Whether something was imported to the current slide before this file. A document with a slide for each page then
   * starts on a new one.
   */
  readonly isSlideTaken: boolean;
}
