import { useBoard } from '../board/index.ts';

interface Place {
  /** The middle of the bar, and the edge on which it stands (style pixels). */
  x: number;
  y: number;
  side: 'above' | 'below';
}

/** The room that the bar takes above a selection, with the handle that turns it. */
const room = 130;

/** Where the bar of a selection stands; nowhere while a hand moves the selection or the board. */
export function useSelectionPlace(): Place | undefined {
  const { board, state } = useBoard(({ editor }) => editor);
  const { isZooming } = useBoard(({ renderer }) => renderer).state;
  const isOffered = useBoard(({ visibility }) => visibility.showContextMenu).state;
  const isBusy = isZooming || state.isSelectionMoving || state.isSelectionResizing || state.isTextEditing;
  // The state has it from before the board was moved.
  const rect = board.sdk.editor.selectionBoundingRect;
  if (!rect || !isOffered || isBusy || !state.hasSelectedObjects) return undefined;
  const { origin, size } = rect;
  const x = origin.x + size.width / 2;
  return origin.y > room ? { x, y: origin.y, side: 'above' } : { x, y: origin.y + size.height, side: 'below' };
}
