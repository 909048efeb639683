import type { Point, Size } from '#common';
import { freePlace } from '../editing/free-place.ts';
import { fitted } from '../fitting.ts';
import type { Project } from '../project.ts';
import type { ObjectRecord, PlaceholderRecord } from '../records/index.ts';
import type { Settings } from '../settings.ts';
import { isPageRightToLeft } from '../text/direction.ts';
import { identity, move, multiply, rounded } from '../transform.ts';
import { DocumentImportMode, ImportFit } from '../vocabulary.ts';
import { uncoveredView } from '../zooming.ts';
import type { ImportedObject } from './importer.ts';
import type { IncomingFile } from './incoming-file.ts';
import { layOutPages } from './page-layout.ts';

/** An imported object, and its position. */
export interface Placed {
  readonly object: ImportedObject;
  readonly file: IncomingFile;
  /** 0 is the slide in view. New slides count from 1. */
  readonly slide: number;
  readonly middle: Point;
  /** The size relative to that in the file. */
  readonly scale: number;
}

/** Maximum part of the view that a new object covers, as a share of width and height. */
const coverage = 0.8;

/**
 * Places an object in the middle of the view, or of a new slide. If no fit is asked for, it is only reduced until all
 * of it is visible.
 */
export function placeOne(
  project: Project,
  object: ImportedObject,
  file: IncomingFile,
  { newSlides, middle }: { newSlides: number; middle: Point },
): Placed {
  const slide = project.record.size;
  const { size, view } = project.board;
  const free = uncoveredView(project);
  const inView = {
    width: Math.min((coverage * size.width) / view.zoom, free.right - free.left),
    height: Math.min((coverage * size.height) / view.zoom, free.bottom - free.top),
  };
  const seen = file.isForNewSlide || inView.width <= 0 || inView.height <= 0 ? slide : inView;
  const wanted = fitted(object, slide, file.fit);
  const maxSize = file.maxSize ?? (file.fit === ImportFit.None ? seen : wanted);
  return {
    object,
    file,
    slide: file.isForNewSlide ? newSlides + 1 : 0,
    middle: withTopInView(project, object, file, file.modelCenter ?? (file.isForNewSlide ? middleOf(slide) : middle)),
    // A smaller box wouldn't make the characters of a text smaller.
    scale: object.kind === 'text' ? 1 : fitted(wanted, maxSize, ImportFit.DecreaseToProjectSize).width / object.width,
  };
}

/** A text isn't reduced. If it is higher than the view, it is moved down until its first line is visible. */
function withTopInView(
  project: Project,
  { kind, height }: ImportedObject,
  { isForNewSlide }: IncomingFile,
  middle: Point,
): Point {
  const { top, bottom } = isForNewSlide ? { top: 0, bottom: project.record.size.height } : uncoveredView(project);
  if (kind !== 'text' || height <= bottom - top) return middle;
  return { x: middle.x, y: Math.max(middle.y, top + height / 2) };
}

/** Places the pages of a document. With a slide for each page, they start on the slide in view if that is free. */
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
  // The first page of a stack covers the others, so it is added last.
  return mode === DocumentImportMode.DiagonalStack ? placed.reverse() : placed;
}

/** Places everything into the frame of a placeholder, with the rotation and the order of that. */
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

/** `isFixed` keeps exactly this position, even if another object lies there. */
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

/** The size of a scaled object. The characters of a text keep theirs: only its lines become longer. */
function sizeOf({ kinds }: Project, object: ImportedObject, scale: number): Size {
  const size = { width: object.width * scale, height: object.height * scale };
  if (scale === 1) return size;
  const record = object as unknown as ObjectRecord;
  return { ...size, ...kinds.of(record)?.resize?.(record, scale, scale, false) };
}

/** Settings for the look of new objects, by kind. */
const settingsOf: Readonly<Record<string, { shadow?: keyof Settings; snapping: keyof Settings }>> = {
  picture: { shadow: 'addShadowToNewImages', snapping: 'addSnapRotationToNewImages' },
  document: { shadow: 'addShadowToNewDocuments', snapping: 'addSnapRotationToNewDocuments' },
  film: { shadow: 'addShadowToNewVideos', snapping: 'addSnapRotationToNewVideos' },
  camera: { shadow: 'addShadowToNewVideos', snapping: 'addSnapRotationToNewVideos' },
  sound: { snapping: 'addSnapRotationToNewAudio' },
};

/**
 * The look of a new object, as the settings say. If the user was asked about locks, her answer includes the snapping.
 */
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
