import type { Point, Size } from '#common';
import type { DocumentImportMode, ImportFit } from '../vocabulary.ts';
import type { ImporterOptions } from './importer.ts';

/** What hands may not do with an object. */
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
  /** Its middle comes to lie there. */
  readonly modelCenter?: Point;
  readonly maxSize?: Size;
  readonly isForNewSlide: boolean;
  /** How the pages of a document lie. */
  readonly mode?: DocumentImportMode;
  /** Something has come onto the slide in view already: a document with a slide for each page begins on a new one. */
  readonly isSlideTaken: boolean;
}
