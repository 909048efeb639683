import type { Point } from '#common';
import { type Box, meet, unite } from '../boxes.ts';
import { isInPieces } from '../ink/erase.ts';
import type { Grain } from '../ink/grain.ts';
import { pathsOf } from '../ink/ink.ts';
import { boxOf } from '../ink/outline.ts';
import { type Inked, remainsOf } from '../ink/remains.ts';
import type { Kind } from '../kinds/kind.ts';
import type { Pictures } from '../pictures/pictures.ts';
import type { ObjectRecord } from '../records/index.ts';
import { boxThrough, inverse, scaleOf, through } from '../transform.ts';
import { isSame } from '../values.ts';

/** What items draw with, wherever they are drawn. */
export interface Surface {
  readonly grain: Grain;
  /** Pixels to a unit of the slide. */
  readonly scale: number;
  readonly pictures: Pictures;
  /** What of the slide the canvas shows. */
  readonly part: Box;
  again(record: ObjectRecord): void;
  /** Whether anybody sees the object now. */
  isInView(record: ObjectRecord): boolean;
}

/** An object as it lies on its slide: a record, with what its kind makes of it. Boxes are in units of the slide. */
export class Item {
  readonly record: ObjectRecord;
  readonly kind: Kind;
  readonly id: string;
  /** What belongs to the background lies under everything else. */
  readonly order: number;
  /** Everything that it draws lies within. */
  readonly box: Box;
  #whole: Inked | undefined;
  #left: Inked | undefined;
  #bounds: Box | undefined;

  /** `before` is the item of the same object as it was, whose outline often still serves. */
  constructor(record: ObjectRecord, kind: Kind, before?: Item) {
    this.record = record;
    this.kind = kind;
    this.id = record.id;
    this.order = record.isBackground ? record.order - 1e13 : record.order;
    const bounds = kind.boundsOf(record);
    const box = boxThrough(record.transform, bounds);
    this.box = record.hasShadow ? withShadow(box) : box;
    if (!kind.areaOf && before && isSame(bounds, before.kind.boundsOf(before.record))) this.#whole = before.whole;
  }

  /** Its area in its own units, before anything was wiped out. */
  get whole(): Inked {
    this.#whole ??= this.kind.areaOf?.(this.record) ?? areaOfBox(this.kind.boundsOf(this.record));
    return this.#whole;
  }

  get left(): Inked {
    this.#left ??= remainsOf(this.whole, this.record.wipes);
    return this.#left;
  }

  /** One of which nothing is left isn't seen, hit, selected or counted. */
  get isSeen(): boolean {
    return !this.record.wipes || this.left.area.length > 0;
  }

  /** Exactly around what is left of it, in its own units. */
  get ownBounds(): Box {
    if (!this.kind.areaOf && !this.record.wipes) return this.kind.boundsOf(this.record);
    return this.left.area.map(boxOf).reduce(unite);
  }

  get bounds(): Box {
    this.#bounds ??= boxThrough(this.record.transform, this.ownBounds);
    return this.#bounds;
  }

  hits(at: Point, reach: number): boolean {
    const { record, kind, box } = this;
    const around = { left: at.x - reach, top: at.y - reach, right: at.x + reach, bottom: at.y + reach };
    if (!meet(around, box) || !this.isSeen) return false;
    const own = record.transform ? through(inverse(record.transform), at) : at;
    const ownReach = record.transform ? reach / scaleOf(record.transform).x : reach;
    return (kind.hits?.(record, own, ownReach) ?? true) && isInPieces(this.left.area, own, ownReach);
  }

  /** A tap at a place of the slide. Answers whether it has pressed a button on the object. */
  press(at: Point): boolean {
    const { record, kind } = this;
    return kind.press?.(record, record.transform ? through(inverse(record.transform), at) : at) ?? false;
  }

  /** Where it looks other than a former state of itself did. Ink that erasers didn't reach stays as it is. */
  differences(before: Item): Box[] {
    const { record, kind } = this;
    const isOnlyWiped =
      kind.areaOf && !record.hasShadow && before.whole === this.whole && isSameBut('wipes', record, before.record);
    if (!isOnlyWiped) return [before.box, this.box];
    const kept = new Set(this.left.area);
    const changed = before.left.area.filter((piece) => !kept.delete(piece));
    return [...changed, ...kept].map((piece) => boxThrough(record.transform, boxOf(piece)));
  }

  /** Draws in units of the slide. */
  draw(context: CanvasRenderingContext2D, surface: Surface): void {
    const { record, kind } = this;
    if (!this.isSeen) return;
    const { transform, alpha = 1, hasShadow, wipes } = record;
    const isPlain = !transform && alpha === 1 && !hasShadow && (!wipes || kind.areaOf !== undefined);
    if (!isPlain) {
      context.save();
      if (transform) context.transform(...transform);
      context.globalAlpha *= alpha;
      if (hasShadow) castShadow(context, surface.scale);
      if (wipes && !kind.areaOf) context.clip(pathsOf(this.left).area);
    }
    const item = this;
    const again = () => surface.again(record);
    const scale = transform ? surface.scale * scaleOf(transform).x : surface.scale;
    kind.draw(context, record, {
      grain: surface.grain,
      scale,
      get left() {
        return item.left;
      },
      show: (target, picture) =>
        surface.pictures.draw(target, picture, {
          id: record.id,
          scale,
          seen: transform ? boxThrough(inverse(transform), surface.part) : surface.part,
          isInView: () => surface.isInView(record),
          again,
        }),
      links: (picture) => surface.pictures.linksOf(picture),
      again,
    });
    if (!isPlain) context.restore();
  }
}

const shadow = { blur: 12, drop: 4 };

function withShadow({ left, top, right, bottom }: Box): Box {
  const { blur, drop } = shadow;
  return { left: left - blur, top: top - blur, right: right + blur, bottom: bottom + blur + drop };
}

/** A canvas counts shadows in pixels, whatever its transform. */
function castShadow(context: CanvasRenderingContext2D, scale: number): void {
  context.shadowColor = 'rgb(0 0 0 / 0.35)';
  context.shadowBlur = shadow.blur * scale;
  context.shadowOffsetY = shadow.drop * scale;
}

function areaOfBox({ left, top, right, bottom }: Box): Inked {
  return { area: [[[left, top, right, top, right, bottom, left, bottom]]] };
}

function isSameBut(field: string, one: object, other: object): boolean {
  const names = new Set([...Object.keys(one), ...Object.keys(other)]);
  names.delete(field);
  return [...names].every((name) => one[name as never] === other[name as never]);
}
