import { type Box, boxesOverlap } from '../boxes.ts';
import type { LiveStretch } from '../ink/eraser-stroke.ts';
import { boxOf, type Piece, trace } from '../ink/outline.ts';
import type { Item, Surface } from './item.ts';
import type { Scene } from './scene.ts';

/** The current look of a slide, including drags and erasing in progress. */
export interface RenderState {
  readonly scene: Scene;
  readonly surface: Omit<Surface, 'scale'>;
  /** Objects that are being dragged, which are drawn elsewhere. */
  readonly carried: ReadonlySet<string>;
  /** Segments of erasers that are still in use. */
  readonly stretches: readonly LiveStretch[];
  erases(item: Item): boolean;
}

/** Draws the parts of items that lie in a box, in slide units. */
export function paintItems(
  context: CanvasRenderingContext2D,
  items: readonly Item[],
  { surface, carried, stretches, erases }: RenderState,
  scale: number,
  within: Box,
): void {
  const near = stretches.filter(({ area }) => boxesOverlap(boxOf(area), within));
  for (const item of items) {
    if (carried.has(item.id)) continue;
    const wiped = near.filter(({ topOrder }) => topOrder >= item.record.order);
    if (wiped.length === 0 || !erases(item)) {
      item.draw(context, { ...surface, scale });
      continue;
    }
    context.save();
    for (const { area } of wiped) clipOut(context, area, within);
    item.draw(context, { ...surface, scale });
    context.restore();
  }
}

/** Excludes an area from all further drawing. */
function clipOut(context: CanvasRenderingContext2D, area: Piece, { left, top, right, bottom }: Box): void {
  context.beginPath();
  context.rect(left - 1, top - 1, right - left + 2, bottom - top + 2);
  trace(context, area);
  context.clip('evenodd');
}
