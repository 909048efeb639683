import type { Point, Rect } from '#common';

export const TILE_WIDTH = 88;
export const TILE_GAP = 10;
const MAX_COLUMNS = 4;

export function columnsFor(tools: number): number {
  return Math.min(Math.max(tools, 1), MAX_COLUMNS);
}

/**
 * Returns the index for a dragged tool next to the one below the pointer: after it, or in its place. If the pointer is
 * above or below that tool, the vertical position decides.
 */
export function insertionIndex(
  index: number,
  tile: { centre: Point; height: number },
  pointer: Point | undefined,
  { isBar, isRtl }: { isBar: boolean; isRtl: boolean },
): number {
  if (!pointer) return index;
  const down = pointer.y - tile.centre.y;
  const along = (pointer.x - tile.centre.x) * (isRtl ? -1 : 1);
  const isSameRow = isBar || Math.abs(down) < tile.height / 2;
  return (isSameRow ? along : down) > 0 ? index + 1 : index;
}

/** Whether the Apps popup shows a drop target after its last tool, and whether that needs its own row. */
export function appendZone(tools: number, isDraggedInside: boolean): { shown: boolean; ownRow: boolean } {
  const isFull = tools % MAX_COLUMNS === 0;
  const ownRow = !isDraggedInside && tools === MAX_COLUMNS;
  return { shown: ownRow || (tools > MAX_COLUMNS && !isFull), ownRow };
}

/** Returns the rest of the last row, or a whole row below it. `x` is measured from the side where text begins. */
export function appendZoneRect(tools: number, rowHeight: number): Rect {
  const columns = columnsFor(tools);
  const column = tools % columns;
  const span = columns - column;
  return {
    x: column * (TILE_WIDTH + TILE_GAP),
    y: Math.floor(tools / columns) * (rowHeight + TILE_GAP),
    width: span * TILE_WIDTH + (span - 1) * TILE_GAP,
    height: rowHeight,
  };
}
