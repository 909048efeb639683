import type { Point } from '#common';
import type { Box } from '../boxes.ts';
import { placeOf, turnPlaceOf, visibleHandles } from '../editing/handles.ts';
import type { Selection } from '../editing/selection.ts';
import { themeColor } from '../theme.ts';
import { boxAround } from '../transform.ts';
import type { Surface } from './item.ts';
import type { LivePainter } from './live.ts';
import type { View } from './view.ts';

/** Radius of handles, and space around the selection (style pixels). */
const handleRadius = 6;
const margin = 10;

/** The frame around the selection, with the handles that resize and rotate it. */
export class SelectionFrame implements LivePainter {
  readonly #selection: Selection;

  constructor(selection: Selection) {
    this.#selection = selection;
  }

  boxOf(view: View): Box | undefined {
    const { frame } = this.#selection;
    if (!frame) return;
    const corners = ([0, 1] as const).flatMap((x) => ([0, 1] as const).map((y) => placeOf(frame, { x, y })));
    const { left, top, right, bottom } = boxAround([...corners, turnPlaceOf(frame, view)]);
    const around = margin / view.zoom;
    return { left: left - around, top: top - around, right: right + around, bottom: bottom + around };
  }

  draw(context: CanvasRenderingContext2D, _surface: Surface, view: View): void {
    const { frame, liveKind, items } = this.#selection;
    if (!frame) return;
    const pixel = 1 / view.zoom;
    const isLocked = items.some(({ record }) => record.transformationLocked);
    const color = themeColor(isLocked ? 'selectionDisabledColor' : 'selectionEnabledColor');
    context.strokeStyle = color;
    context.lineWidth = 1.5 * pixel;
    context.beginPath();
    for (const [x, y] of [
      [0, 0],
      [1, 0],
      [1, 1],
      [0, 1],
    ] as const) {
      const corner = placeOf(frame, { x, y });
      context.lineTo(corner.x, corner.y);
    }
    context.closePath();
    context.stroke();
    // During a gesture the handles would only be in the way.
    if (liveKind) return;

    const turn = turnPlaceOf(frame, view);
    const top = placeOf(frame, { x: 0.5, y: 0 });
    context.beginPath();
    context.moveTo(top.x, top.y);
    context.lineTo(turn.x, turn.y);
    context.stroke();
    drawHandle(context, turn, 1.25 * pixel, color);
    if (!isLocked) context.strokeStyle = themeColor('resizeHandleStrokeColor');
    const filling = themeColor('resizeHandleFillColor');
    for (const handle of visibleHandles(frame, view)) drawHandle(context, placeOf(frame, handle), pixel, filling);
  }
}

function drawHandle(context: CanvasRenderingContext2D, { x, y }: Point, pixel: number, color: string): void {
  context.beginPath();
  context.arc(x, y, handleRadius * pixel, 0, 2 * Math.PI);
  context.fillStyle = color;
  context.fill();
  context.stroke();
}
