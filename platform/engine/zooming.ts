import { clamp, type Size } from '#common';
import type { Box } from './boxes.ts';
import type { Project } from './project.ts';
import type { CameraFrame } from './records/index.ts';
import type { Board } from './render/board.ts';
import { moved, type View } from './render/view.ts';

/** The parts of the canvas that the user interface covers, in style pixels. */
export interface EdgeInsets {
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
  readonly left: number;
}

export const noInsets: EdgeInsets = { top: 0, right: 0, bottom: 0, left: 0 };

/** The part of the slide that is in view and that the user interface doesn't cover. */
export function uncoveredView({ insets, board: { size, view } }: Pick<Project, 'insets' | 'board'>): Box {
  return {
    left: view.x + insets.left / view.zoom,
    top: view.y + insets.top / view.zoom,
    right: view.x + (size.width - insets.right) / view.zoom,
    bottom: view.y + (size.height - insets.bottom) / view.zoom,
  };
}

/** Width of the largest screens (style pixels). */
const maxScreenWidth = 3840;

/**
 * Zooms to a part of the slide, as large as it fits in the uncovered part of the canvas. On a phone, the slide of a large
 * screen needs a smaller zoom than users can choose.
 */
export function zoomToFit(project: Project, part: Box, maxZoom = Infinity): boolean {
  const scale = fittingZoom(project, part);
  if (!(scale > 0)) return false;
  const minZoom = Math.min(levels[0]!, project.board.size.width / maxScreenWidth);
  const zoom = clamp(Math.min(maxZoom, scale), minZoom, levels.at(-1)!);
  return project.views.look(viewAround(project, part, zoom));
}

/** Shows all that somebody with a larger canvas sees, not enlarged. On a phone, users can't zoom out as far as this. */
export function showWhole(project: Project, { x, y, zoom, width, height }: View & Size): void {
  const part = { left: x, top: y, right: x + width / zoom, bottom: y + height / zoom };
  const scale = fittingZoom(project, part);
  if (scale > 0) project.views.look(viewAround(project, part, Math.min(scale, 1)));
}

/** The largest zoom at which a part of the slide fits in the uncovered part of the canvas. Not positive if none does. */
function fittingZoom({ insets, board: { size } }: Project, { left, top, right, bottom }: Box): number {
  if (right <= left || bottom <= top) return 0;
  return Math.min(
    (size.width - insets.left - insets.right) / (right - left),
    (size.height - insets.top - insets.bottom) / (bottom - top),
  );
}

/** The view that has a part of the slide in the middle of the uncovered part of the canvas. */
function viewAround({ insets, board: { size } }: Project, { left, top, right, bottom }: Box, zoom: number): View {
  return {
    zoom,
    x: (left + right) / 2 - (insets.left + size.width - insets.right) / 2 / zoom,
    y: (top + bottom) / 2 - (insets.top + size.height - insets.bottom) / 2 / zoom,
  };
}

/** The largest part of the view that has the aspect ratio of the slide. */
export function frameInView({ view, size }: Pick<Board, 'view' | 'size'>, slide: Size): CameraFrame {
  const zoom = Math.min(size.width / slide.width, size.height / slide.height) / view.zoom;
  const [width, height] = [slide.width * zoom, slide.height * zoom];
  return {
    x: Math.round(view.x + (size.width / view.zoom - width) / 2),
    y: Math.round(view.y + (size.height / view.zoom - height) / 2),
    width: Math.round(width),
    height: Math.round(height),
  };
}

/** The levels of zooming in and out, and the factor between two steps if the settings want no levels. */
const levels = [0.25, 0.5, 0.75, 1, 1.25, 1.5, 2, 3, 4, 6, 8];
const step = 1.25;

/** Zooms in or out by one step, around the middle of the canvas. Returns whether that was possible. */
export function zoomStep(project: Project, isIn: boolean): boolean {
  const { width, height } = project.board.size;
  const { view } = project.board;
  return project.views.look(
    moved(view, { x: width / 2, y: height / 2 }, nextZoom(project, isIn) / view.zoom, { x: 0, y: 0 }),
  );
}

export function canZoomStep(project: Project, isIn: boolean): boolean {
  const { zoom } = project.board.view;
  return isIn ? zoom < levels.at(-1)! : zoom > levels[0]!;
}

function nextZoom({ board, settings }: Project, isIn: boolean): number {
  const { zoom } = board.view;
  if (!settings.get('useScaleLevels')) return isIn ? zoom * step : zoom / step;
  // Skip a level that is practically reached.
  const next = isIn ? levels.find((level) => level > zoom * 1.01) : levels.findLast((level) => level < zoom / 1.01);
  return next ?? zoom;
}
