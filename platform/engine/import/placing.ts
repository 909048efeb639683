import type { Point, Size } from '#common';
import { fitted } from '../fitting.ts';
import { freePlace } from '../free-place.ts';
import type { Project } from '../project.ts';
import type { ObjectRecord, PlaceholderRecord } from '../records/index.ts';
import type { Settings } from '../settings.ts';
import { identity, move, multiply, rounded } from '../transform.ts';
import { DocumentImportMode, ImportFit } from '../vocabulary.ts';
import type { ImportedObject } from './importer.ts';
import type { IncomingFile } from './incoming-file.ts';
import { layOutPages } from './page-layout.ts';

/** An object of a file, and where it comes to lie. */
export interface Placed {
  readonly object: ImportedObject;
  readonly file: IncomingFile;
  /** On the slide in view, or on one of the new ones, which count from 1. */
  readonly slide: number;
  readonly middle: Point;
  /** How many times as large as its file makes it. */
  readonly scale: number;
}

/** A new object covers so much of what is in view at most, in shares of width and height. */
const coverage = 0.8;

/** In the middle of what is in view, or of a new slide. What nobody wants fitted is only so large that it's seen whole. */
export function placeOne(
  project: Project,
  object: ImportedObject,
  file: IncomingFile,
  { newSlides, middle }: { newSlides: number; middle: Point },
): Placed {
  const slide = project.record.size;
  const { size, view } = project.board;
  const inView = { width: (coverage * size.width) / view.zoom, height: (coverage * size.height) / view.zoom };
  const seen = file.isForNewSlide || inView.width === 0 ? slide : inView;
  const wanted = fitted(object, slide, file.fit);
  const largest = file.maxSize ?? (file.fit === ImportFit.None ? seen : wanted);
  return {
    object,
    file,
    slide: file.isForNewSlide ? newSlides + 1 : 0,
    middle: file.modelCenter ?? (file.isForNewSlide ? middleOf(slide) : middle),
    // Smaller boxes don't make the letters of a text smaller.
    scale: object.kind === 'text' ? 1 : fitted(wanted, largest, ImportFit.DecreaseToProjectSize).width / object.width,
  };
}

/** The pages of a document. With a slide for each they begin on the one in view, if that is free. */
export function placePages(
  project: Project,
  objects: readonly ImportedObject[],
  file: IncomingFile,
  { newSlides, isFree }: { newSlides: number; isFree: boolean },
): Placed[] {
  const { mode = DocumentImportMode.SeparateSlides, modelCenter, isForNewSlide, isSlideTaken } = file;
  const { size } = project.record;
  const needsNew = mode === DocumentImportMode.SeparateSlides && (isSlideTaken || !isFree);
  const first = isForNewSlide || needsNew ? newSlides + 1 : 0;
  const { x, y } = modelCenter ?? middleOf(size);
  const places = layOutPages(objects, mode, { ...size, isClosed: false, isBackwards: isPageRightToLeft() });
  const placed = places.map(({ slide, middle, scale }, at) => ({
    object: objects[at]!,
    file,
    slide: first + slide,
    middle: { x: x + middle.x, y: y + middle.y },
    scale,
  }));
  // The first page of a stack lies over the others.
  return mode === DocumentImportMode.DiagonalStack ? placed.reverse() : placed;
}

/** Everything into the frame of a placeholder, as askew as that lies, and between the same neighbours. */
export function placeInFrame(
  project: Project,
  objects: readonly Pick<Placed, 'object' | 'file'>[],
  { width, height, slide, order, group, transform = identity }: PlaceholderRecord,
): ObjectRecord[] {
  const mode = objects[0]?.file.mode || DocumentImportMode.Grid;
  const places = layOutPages(
    objects.map(({ object }) => object),
    mode,
    { width, height, isClosed: true, isBackwards: isPageRightToLeft() },
  );
  const isStack = mode === DocumentImportMode.DiagonalStack;
  return objects.map((each, at) => {
    const { middle, scale } = places[at]!;
    const place = { ...each, slide: 0, middle: { x: width / 2 + middle.x, y: height / 2 + middle.y }, scale };
    const record = recordOf(project, place, slide, true);
    return {
      ...record,
      transform: rounded(multiply(transform, record.transform!)),
      order: order + (isStack ? -at : at) * 1e-5,
      ...(group && { group }),
    };
  });
}

/** `isFixed` says that it lies exactly there, whatever else does. */
export function recordOf(
  project: Project,
  { object, file, middle, scale }: Placed,
  slide: string,
  isFixed = file.modelCenter !== undefined || file.mode !== undefined,
): ObjectRecord {
  const { width, height } = sizeOf(project, object, scale);
  const place = rounded(move(middle.x - width / 2, middle.y - height / 2));
  const isFree = isFixed || slide !== project.slides.currentId;
  return {
    id: crypto.randomUUID(),
    slide,
    order: 0,
    ...object,
    ...{ width, height },
    ...looksOf(project, object.kind, file),
    transform: isFree ? place : freePlace(project.scene, place),
  };
}

/** A text doesn't grow with its letters: only its lines become longer. */
function sizeOf({ kinds }: Project, object: ImportedObject, scale: number): Size {
  const size = { width: object.width * scale, height: object.height * scale };
  if (scale === 1) return size;
  const record = object as unknown as ObjectRecord;
  return { ...size, ...kinds.of(record)?.resize?.(record, scale, scale) };
}

/** The settings that say how new objects of a kind look. */
const settingsOf: Readonly<Record<string, { shadow?: keyof Settings; snapping: keyof Settings }>> = {
  picture: { shadow: 'addShadowToNewImages', snapping: 'addSnapRotationToNewImages' },
  document: { shadow: 'addShadowToNewDocuments', snapping: 'addSnapRotationToNewDocuments' },
  film: { shadow: 'addShadowToNewVideos', snapping: 'addSnapRotationToNewVideos' },
  camera: { shadow: 'addShadowToNewVideos', snapping: 'addSnapRotationToNewVideos' },
  sound: { snapping: 'addSnapRotationToNewAudio' },
};

/** What the settings want of a new object. Whoever was asked about locks has decided on the snapping too. */
export function looksOf(
  { settings }: Project,
  kind: string,
  { lockOptions }: Pick<IncomingFile, 'lockOptions'> = {},
): Partial<ObjectRecord> {
  const { shadow, snapping } = settingsOf[kind] ?? {};
  const flags = {
    hasShadow: shadow && settings.get(shadow),
    ...(lockOptions ?? { rotationSnappingEnabled: snapping && settings.get(snapping) }),
  };
  return Object.fromEntries(Object.entries(flags).filter(([, isOn]) => isOn));
}

function middleOf({ width, height }: Size): Point {
  return { x: width / 2, y: height / 2 };
}

function isPageRightToLeft(): boolean {
  return document.documentElement?.dir === 'rtl';
}
