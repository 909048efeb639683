import { type Box, meet } from '../boxes.ts';
import type { LiveStretch } from '../ink/eraser-stroke.ts';
import { boxOf, type Piece, trace } from '../ink/outline.ts';
import type { Item, Surface } from './item.ts';
import type { Scene } from './scene.ts';

/** A slide as it looks at this moment, between two steps. */
export interface Moment {
  readonly scene: Scene;
  readonly surface: Omit<Surface, 'scale'>;
  /** Objects that a hand carries are seen elsewhere. */
  readonly carried: ReadonlySet<string>;
  /** What erasers have done that are still at work, and of which objects they take. */
  readonly stretches: readonly LiveStretch[];
  erases(item: Item): boolean;
}

/** Draws what of some items lies in a box, in units of the slide. */
export function paintItems(
  context: CanvasRenderingContext2D,
  items: readonly Item[],
  { surface, carried, stretches, erases }: Moment,
  scale: number,
  within: Box,
): void {
  const near = stretches.filter(({ area }) => meet(boxOf(area), within));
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

/** Whatever is drawn from now on spares an area. */
function clipOut(context: CanvasRenderingContext2D, area: Piece, { left, top, right, bottom }: Box): void {
  context.beginPath();
  context.rect(left - 1, top - 1, right - left + 2, bottom - top + 2);
  trace(context, area);
  context.clip('evenodd');
}
