import type { Point, Size } from '#common';
import { fitted } from '../fitting.ts';
import type { Project } from '../project.ts';
import type { ObjectRecord } from '../records/index.ts';
import type { Settings } from '../settings.ts';
import { move, rounded } from '../transform.ts';
import { isSame } from '../values.ts';
import { ImportFit, WhiteboardTool } from '../vocabulary.ts';
import { typeOf } from './file-type.ts';
import type { ImportedObject, ImportedObjects, ImporterOptions } from './importer.ts';
import type { Importers } from './importers.ts';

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
  /** It gets a slide of its own. */
  readonly isForNewSlide: boolean;
}

/** Puts files on the board, as one step. Rejects with an `ImportError` at the first that can't come; nothing changes then. */
export async function importFiles(
  project: Project,
  importers: Importers,
  incoming: readonly IncomingFile[],
): Promise<void> {
  const middle = project.board.middle;
  const made = await Promise.all(incoming.map((file) => readFile(project, importers, file)));
  const { document, slides, selection } = project;
  const slide = slides.currentId;
  const records = made.flatMap(({ objects }, at) =>
    objects.map((object) => placed(project, object, incoming[at]!, middle)),
  );
  const ordered = records.map((record, at): ObjectRecord => ({ ...record, slide, order: document.topOrder + 1 + at }));
  project.keepFiles(made.flatMap(({ files }) => files));
  project.run(ordered.map((record) => ({ type: 'put', record })));
  // What was put on the board is selected, and whoever holds a pen can't select.
  project.takeUp(WhiteboardTool.Hand);
  selection.select(ordered.map(({ id }) => id));
}

function readFile(project: Project, importers: Importers, file: IncomingFile): Promise<ImportedObjects> {
  const { name, bytes, pageNumbers, isLooping } = file;
  const type = typeOf(bytes);
  return importers.for(type).import({ name, type, bytes }, project.files, { pageNumbers, isLooping });
}

function placed(
  project: Project,
  object: ImportedObject,
  file: IncomingFile,
  middle: Point,
): Omit<ObjectRecord, 'slide' | 'order'> {
  const size = sizeFor(object, project.record.size, file);
  const { x, y } = file.modelCenter ?? middle;
  let place = move(x - size.width / 2, y - size.height / 2);
  const isTaken = () => project.scene.items.some(({ record }) => isSame(record.transform, place));
  while (!file.modelCenter && isTaken()) place = move(place[4] + 24, place[5] + 24);
  return { id: crypto.randomUUID(), ...object, ...size, ...looksOf(project, object.kind), transform: rounded(place) };
}

/** What nobody wants fitted is no larger than the slide, or nobody saw it whole. */
function sizeFor(object: Size, slide: Size, { fit, maxSize = slide }: IncomingFile): Size {
  const size = fitted(object, slide, fit === ImportFit.None ? ImportFit.DecreaseToProjectSize : fit);
  return fitted(size, maxSize, ImportFit.DecreaseToProjectSize);
}

/** The settings that say how new objects of a kind look. */
const settingsOf: Readonly<Record<string, { shadow?: keyof Settings; snapping: keyof Settings }>> = {
  picture: { shadow: 'addShadowToNewImages', snapping: 'addSnapRotationToNewImages' },
  document: { shadow: 'addShadowToNewDocuments', snapping: 'addSnapRotationToNewDocuments' },
  film: { shadow: 'addShadowToNewVideos', snapping: 'addSnapRotationToNewVideos' },
  sound: { snapping: 'addSnapRotationToNewAudio' },
};

function looksOf({ settings }: Project, kind: string): Pick<ObjectRecord, 'hasShadow' | 'rotationSnappingEnabled'> {
  const { shadow, snapping } = settingsOf[kind] ?? {};
  return {
    ...(shadow && settings.get(shadow) && { hasShadow: true }),
    ...(snapping && settings.get(snapping) && { rotationSnappingEnabled: true }),
  };
}
