import type { Box } from './boxes.ts';
import type { Project } from './project.ts';
import { homeView, moved } from './render/view.ts';

/** The parts of the canvas that the user interface covers, in style pixels. */
export interface EdgeInsets {
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
  readonly left: number;
}

export const noInsets: EdgeInsets = { top: 0, right: 0, bottom: 0, left: 0 };

/** Shows a part of the slide as large as it fits where nothing covers the canvas. */
export function zoomToFit(project: Project, { left, top, right, bottom }: Box): boolean {
  const { insets, board } = project;
  const free = {
    width: board.size.width - insets.left - insets.right,
    height: board.size.height - insets.top - insets.bottom,
  };
  if (right <= left || bottom <= top || free.width <= 0 || free.height <= 0) return false;
  const scale = Math.min(free.width / (right - left), free.height / (bottom - top));
  const { zoom } = moved(homeView, { x: 0, y: 0 }, scale, { x: 0, y: 0 });
  return project.look({
    zoom,
    x: (left + right) / 2 - (insets.left + free.width / 2) / zoom,
    y: (top + bottom) / 2 - (insets.top + free.height / 2) / zoom,
  });
}

/** Enlarges what lies in the middle of the canvas. */
export function zoomBy(project: Project, scale: number): boolean {
  const { width, height } = project.board.size;
  return project.look(moved(project.board.view, { x: width / 2, y: height / 2 }, scale, { x: 0, y: 0 }));
}

export function canZoomBy({ board: { view } }: Project, scale: number): boolean {
  return moved(view, { x: 0, y: 0 }, scale, { x: 0, y: 0 }).zoom !== view.zoom;
}
