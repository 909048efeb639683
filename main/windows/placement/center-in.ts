import type { Rect, Size } from '#common';

/** The middle of a work area; a window that is too large for it becomes smaller. */
export function centerIn(workArea: Rect, size: Size): Rect {
  const width = Math.min(size.width, workArea.width);
  const height = Math.min(size.height, workArea.height);
  const x = Math.round(workArea.x + (workArea.width - width) / 2);
  const y = Math.round(workArea.y + (workArea.height - height) / 2);
  return { x, y, width, height };
}
