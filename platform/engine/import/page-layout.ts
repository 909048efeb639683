import type { Point, Size } from '#common';
import { DocumentImportMode } from '../vocabulary.ts';

/** Position of a page on its slide, and its scale relative to the file. */
export interface PagePlace {
  /** Index of the slide among those that the document fills. */
  readonly slide: number;
  readonly middle: Point;
  readonly scale: number;
}

/** The space in which pages are arranged: a slide, or the frame of a placeholder. */
export interface PageRoom extends Size {
  /** Whether all pages must fit in, however small they get, as in a placeholder. They may extend beyond a slide. */
  readonly isClosed: boolean;
  /** Whether pages are arranged from right to left. */
  readonly isBackwards: boolean;
}

/**
 * Distance between the pages and the edge of a slide (slide units), and between two pages (as a share of their shorter
 * side).
 */
const margin = 24;
const gapShare = 0.05;
/**
 * Minimum length of the longer side of pages that lie side by side (slide units), so that users can tell them apart.
 */
const minPageSize = 160;
/** Offset between the pages of a stack (slide units), and maximum share of the room for all offsets together. */
const stackStep = 40;
const stackShare = 0.4;

/** Arranges the pages of a document around (0, 0), all at the same scale. The first of a stack is the topmost. */
export function layOutPages(pages: readonly Size[], mode: DocumentImportMode, room: PageRoom): PagePlace[] {
  const page = {
    width: Math.max(...pages.map(({ width }) => width)),
    height: Math.max(...pages.map(({ height }) => height)),
  };
  const inner = room.isClosed ? room : { width: room.width - 2 * margin, height: room.height - 2 * margin };
  const side = room.isBackwards ? -1 : 1;
  if (mode === DocumentImportMode.SeparateSlides) {
    return pages.map((each, slide) => ({ slide, middle: { x: 0, y: 0 }, scale: contain(each, inner) }));
  }
  if (mode === DocumentImportMode.DiagonalStack) {
    const step = Math.min(stackStep, (stackShare * Math.min(inner.width, inner.height)) / pages.length);
    const reach = step * (pages.length - 1);
    const scale = contain(page, { width: inner.width - reach, height: inner.height - reach });
    return pages.map((_, at) => {
      const shift = at * step - reach / 2;
      return { slide: 0, middle: { x: side * shift, y: shift }, scale };
    });
  }
  const columns = columnsFor(pages.length, mode, page, inner);
  const all = { columns, rows: Math.ceil(pages.length / columns) };
  // On a slide, a row or column starts in view and may continue beyond it.
  const isOpenEnded = !room.isClosed && mode !== DocumentImportMode.Grid;
  const seen = isOpenEnded ? { columns: 1, rows: 1 } : all;
  const fitting = contain(sizeOf(page, seen), inner);
  const scale = room.isClosed ? fitting : Math.max(fitting, minPageSize / Math.max(page.width, page.height));
  const step = { x: (page.width + gapOf(page)) * scale, y: (page.height + gapOf(page)) * scale };
  return pages.map((_, at) => {
    const column = (at % columns) - (seen.columns - 1) / 2;
    const row = Math.floor(at / columns) - (seen.rows - 1) / 2;
    return { slide: 0, middle: { x: side * column * step.x, y: row * step.y }, scale };
  });
}

interface Grid {
  readonly columns: number;
  readonly rows: number;
}

function gapOf({ width, height }: Size): number {
  return gapShare * Math.min(width, height);
}

/** The size of a whole grid of pages, in their own units. */
function sizeOf(page: Size, { columns, rows }: Grid): Size {
  const gap = gapOf(page);
  return { width: columns * (page.width + gap) - gap, height: rows * (page.height + gap) - gap };
}

/** The number of columns with which the pages are largest. */
function columnsFor(count: number, mode: DocumentImportMode, page: Size, room: Size): number {
  if (mode === DocumentImportMode.Vertical) return 1;
  if (mode === DocumentImportMode.Horizontal) return count;
  let best = { columns: 1, scale: 0 };
  for (let columns = 1; columns <= count; columns += 1) {
    const scale = contain(sizeOf(page, { columns, rows: Math.ceil(count / columns) }), room);
    if (scale > best.scale) best = { columns, scale };
  }
  return best.columns;
}

function contain({ width, height }: Size, room: Size): number {
  return Math.min(room.width / width, room.height / height);
}
