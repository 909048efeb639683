import type { Size } from '#common';
import type { Box } from './boxes.ts';
import type { Project } from './project.ts';
import type { CameraFrame } from './records/index.ts';
import type { Board } from './render/board.ts';
import { homeView, moved } from './render/view.ts';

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

/**
 * Zooms to a part of the slide, as large as it fits in the uncovered part of the canvas. `largest` is the maximum zoom.
 */
export function zoomToFit(project: Project, { left, top, right, bottom }: Box, maxZoom = Infinity): boolean {
  const { insets, board } = project;
  const free = {
    width: board.size.width - insets.left - insets.right,
    height: board.size.height - insets.top - insets.bottom,
  };
  if (right <= left || bottom <= top || free.width <= 0 || free.height <= 0) return false;
  const scale = Math.min(maxZoom, free.width / (right - left), free.height / (bottom - top));
  const { zoom } = moved(homeView, { x: 0, y: 0 }, scale, { x: 0, y: 0 });
  return project.views.look({
    zoom,
    x: (left + right) / 2 - (insets.left + free.width / 2) / zoom,
    y: (top + bottom) / 2 - (insets.top + free.height / 2) / zoom,
  });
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
