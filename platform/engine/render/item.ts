import type { Point } from '#common';
import { type Box, boxesOverlap, unionBox } from '../boxes.ts';
import { isInPieces } from '../ink/erase.ts';
import type { Grain } from '../ink/grain.ts';
import { pathsOf } from '../ink/ink.ts';
import { boxOf, type Ring } from '../ink/outline.ts';
import { comingRemains, type Inked, remainsOf, replaceInk } from '../ink/remains.ts';
import type { Kind } from '../kinds/kind.ts';
import { isSame } from '../observable-values.ts';
import type { PictureDrawer, ShownObject, ShownPicture } from '../pictures/pictures.ts';
import type { Entries, ObjectRecord, Wipe } from '../records/index.ts';
import { inverse, scaleOf, transformBox, transformPoint } from '../transform.ts';

/** What items need for drawing on any canvas. */
export interface Surface {
  readonly grain: Grain;
  /** Pixels per slide unit. */
  readonly scale: number;
  readonly pictures: PictureDrawer;
  /** The part of the slide that the canvas shows. */
  readonly part: Box;
  /** Repaints an object. Missing if the canvas isn't repainted later. */
  again?(record: ObjectRecord): void;
  /** Whether the object is in view now. */
  isInView(record: ObjectRecord): boolean;
}

/** An object on its slide: its record, with what its kind computes from it. Boxes are in slide units. */
export class Item {
  readonly record: ObjectRecord;
  readonly kind: Kind;
  readonly id: string;
  /** Background objects are below all others. */
  readonly order: number;
  /** Contains everything that the object draws. */
  readonly box: Box;
  /** Whether a worker draws the object, because the page would stand still meanwhile. */
  readonly isLong: boolean;
  /** Whether a worker is still drawing the object for the first time. */
  isComing: boolean;
  /** How long the page last took to draw the object. */
  drawingTime: number;
  #whole: Inked | undefined;
  #remains: Inked | undefined;
  #visibleWhole: Inked | undefined;
  #isSeen: boolean | undefined;
  #bounds: Box | undefined;

  /** `before` is the object's previous item, whose outline can often be reused. */
  constructor(record: ObjectRecord, kind: Kind, before?: Item) {
    this.record = record;
    this.kind = kind;
    this.id = record.id;
    this.order = record.isBackground ? record.order - 1e13 : record.order;
    this.isLong = kind.isLong?.(record) ?? false;
    this.isComing = this.isLong && (before?.isComing ?? true);
    this.drawingTime = before?.drawingTime ?? 0;
    const bounds = kind.boundsOf(record);
    this.box = boxAround(record, bounds);
    if (before) this.#keepAreas(before, bounds);
  }

  /**
   * Uses the areas of the previous item if they are the same, because what remains of an area is cached by the area.
   * Otherwise users go on seeing what remained of the old ones until that of the new ones is known.
   */
  #keepAreas(before: Item, bounds: Box): void {
    const { kind, record } = this;
    const { wipes } = record;
    if (this.#hasExactArea || before.#hasExactArea) {
      if (wipes && before.#whole) replaceInk(before.#whole, this.whole, () => before.remains);
    } else {
      const oldBounds = before.kind.boundsOf(before.record);
      if (isSame(bounds, oldBounds)) this.#whole = keepBoxArea(before.whole, bounds, wipes);
      if (wipes) replaceInk(before.whole, this.whole, () => scaled(before.remains, oldBounds, bounds));
    }
    if (!wipes) return;
    const visible = kind.visibleBoxOf?.(record);
    const oldVisible = before.kind.visibleBoxOf?.(before.record);
    if (!visible || !oldVisible) return;
    if (isSame(visible, oldVisible)) this.#visibleWhole = keepBoxArea(before.visibleWhole, visible, wipes);
    replaceInk(before.visibleWhole, this.visibleWhole, () => scaled(before.visibleRemains, oldVisible, visible));
  }

  /** Whether erasing cuts what the object draws. Otherwise the object is drawn whole, and clipped to what remains. */
  get #hasExactArea(): boolean {
    return this.kind.areaOf !== undefined && !this.isLong;
  }

  /** Whether the object has another size by now, although its record is the same: a font of its text has loaded. */
  get hasOtherBox(): boolean {
    return !isSame(this.box, boxAround(this.record, this.kind.boundsOf(this.record)));
  }

  /** The object's full area in its own units, before any erasing. */
  get whole(): Inked {
    const { kind, record, isLong } = this;
    this.#whole ??=
      (isLong ? kind.roughAreaOf : kind.areaOf)?.(record) ?? areaOfBox(kind.boundsOf(record), record.wipes);
    return this.#whole;
  }

  /** The area in which the user sees something, before any erasing. That of a text ends at its letters. */
  get visibleWhole(): Inked {
    const { kind, record } = this;
    this.#visibleWhole ??= kind.visibleBoxOf ? areaOfBox(kind.visibleBoxOf(record), record.wipes) : this.whole;
    return this.#visibleWhole;
  }

  get remains(): Inked {
    if (this.#remains) return this.#remains;
    const remains = remainsOf(this.whole, this.record.wipes);
    if (!comingRemains(this.whole, this.record.wipes)) this.#remains = remains;
    return remains;
  }

  get visibleRemains(): Inked {
    return remainsOf(this.visibleWhole, this.record.wipes);
  }

  /** Resolves when it is known what erasers have left of the object. Undefined if it is. */
  get comingRemains(): Promise<unknown> | undefined {
    const { wipes } = this.record;
    if (!wipes || (this.#remains && this.#isSeen !== undefined)) return undefined;
    const areas = new Set([this.whole, this.visibleWhole]);
    const coming = [...areas].flatMap((area) => {
      remainsOf(area, wipes);
      return comingRemains(area, wipes) ?? [];
    });
    return coming.length > 0 ? Promise.all(coming) : undefined;
  }

  /**
   * False if the object was erased completely. Such objects aren't shown, hit, selected or counted. While a worker still
   * calculates what is left, the object counts.
   */
  get isSeen(): boolean {
    // Most objects aren't erased. Then this must not cost the calculation of their areas.
    if (!this.record.wipes) return true;
    if (this.#isSeen !== undefined) return this.#isSeen;
    const isSeen = this.visibleRemains.area.length > 0;
    if (comingRemains(this.visibleWhole, this.record.wipes)) return true;
    this.#isSeen = isSeen;
    return isSeen;
  }

  /** The exact bounds of what is left of the object, in its own units. Until that is known, those of all of it. */
  get ownBounds(): Box {
    const isKnown = (this.#hasExactArea || this.record.wipes) && this.remains.area.length > 0;
    return isKnown ? this.remains.area.map(boxOf).reduce(unionBox) : this.kind.boundsOf(this.record);
  }

  get bounds(): Box {
    if (this.#bounds) return this.#bounds;
    const bounds = transformBox(this.record.transform, this.ownBounds);
    if (!this.comingRemains) this.#bounds = bounds;
    return bounds;
  }

  /** The bounds of what the user sees of the object. */
  get visibleBounds(): Box {
    const { record, kind } = this;
    return record.wipes || !kind.visibleBoxOf ? this.bounds : transformBox(record.transform, kind.visibleBoxOf(record));
  }

  hits(at: Point, reach: number): boolean {
    const { record, kind, box } = this;
    const around = { left: at.x - reach, top: at.y - reach, right: at.x + reach, bottom: at.y + reach };
    if (!boxesOverlap(around, box) || !this.isSeen) return false;
    const own = record.transform ? transformPoint(inverse(record.transform), at) : at;
    const ownReach = record.transform ? reach / scaleOf(record.transform).x : reach;
    return (kind.hits?.(record, own, ownReach) ?? true) && isInPieces(this.remains.area, own, ownReach);
  }

  /** Handles a tap at a point of the slide. Returns whether that pressed a button on the object. */
  press(at: Point): boolean {
    const { record, kind } = this;
    return kind.press?.(record, record.transform ? transformPoint(inverse(record.transform), at) : at) ?? false;
  }

  /** The parts that look different from an earlier item of the same object. Ink that wasn't erased isn't included. */
  differences(before: Item): Box[] {
    const { record, kind } = this;
    const isOnlyWiped =
      kind.areaOf && !record.hasShadow && before.whole === this.whole && isSameBut('wipes', record, before.record);
    if (!isOnlyWiped) return [before.box, this.box];
    const kept = new Set(this.remains.area);
    const changed = before.remains.area.filter((piece) => !kept.delete(piece));
    return [...changed, ...kept].map((piece) => transformBox(record.transform, boxOf(piece)));
  }

  /** Draws the object in slide units. */
  draw(context: CanvasRenderingContext2D, surface: Surface): void {
    // The first time takes longer, because that calculates the area.
    if (this.#hasExactArea) void this.remains;
    const start = performance.now();
    this.#draw(context, surface);
    this.drawingTime = performance.now() - start;
  }

  #draw(context: CanvasRenderingContext2D, surface: Surface): void {
    const { record, kind } = this;
    const again = () => surface.again?.(record);
    void this.comingRemains?.then(again);
    const { transform, alpha = 1, hasShadow, wipes } = record;
    if (!this.isSeen || (wipes && this.remains.area.length === 0)) return;
    const isPlain = !transform && alpha === 1 && !hasShadow && !this.isLong && (!wipes || this.#hasExactArea);
    if (!isPlain) {
      context.save();
      if (transform) context.transform(...transform);
      context.globalAlpha *= alpha;
      if (hasShadow) castShadow(context, surface.scale);
      if (wipes && !this.#hasExactArea) context.clip(pathsOf(this.remains).area);
    }
    const item = this;
    const scale = transform ? surface.scale * scaleOf(transform).x : surface.scale;
    const seen = transform ? transformBox(inverse(transform), surface.part) : surface.part;
    const show = (target: CanvasRenderingContext2D, picture: ShownPicture | ShownObject) =>
      surface.pictures.draw(target, picture, {
        id: record.id,
        scale,
        seen,
        isInView: () => surface.isInView(record),
        again: surface.again && again,
      });
    if (this.isLong) {
      context.globalCompositeOperation = kind.blendingOf?.(record) ?? 'source-over';
      this.isComing = show(context, { object: record, box: kind.boundsOf(record) }) === 'coming';
    } else {
      kind.draw(context, record, {
        grain: surface.grain,
        seen,
        scale,
        get remains() {
          return item.remains;
        },
        show,
        links: (picture) => surface.pictures.linksOf(picture),
        again,
      });
    }
    if (!isPlain) context.restore();
  }
}

function boxAround({ transform, hasShadow }: ObjectRecord, bounds: Box): Box {
  const box = transformBox(transform, bounds);
  return hasShadow ? withShadow(box) : box;
}

const shadow = { blur: 12, drop: 4 };

function withShadow({ left, top, right, bottom }: Box): Box {
  const { blur, drop } = shadow;
  return { left: left - blur, top: top - blur, right: right + blur, bottom: bottom + blur + drop };
}

/** Canvas shadows are in pixels and ignore the transform. */
function castShadow(context: CanvasRenderingContext2D, scale: number): void {
  context.shadowColor = 'rgb(0 0 0 / 0.35)';
  context.shadowBlur = shadow.blur * scale;
  context.shadowOffsetY = shadow.drop * scale;
}

/**
 * The areas of erased boxes, by the wipes of their objects: what remains of an area is cached by the area, and each scene
 * has items of its own.
 */
const boxAreas = new WeakMap<Entries<Wipe>, Map<string, Inked>>();

function areaOfBox(box: Box, wipes: Entries<Wipe> | undefined): Inked {
  const { left, top, right, bottom } = box;
  const known = wipes && boxAreas.get(wipes)?.get(String([left, top, right, bottom]));
  return known ?? keepBoxArea({ area: [[[left, top, right, top, right, bottom, left, bottom]]] }, box, wipes);
}

function keepBoxArea(area: Inked, { left, top, right, bottom }: Box, wipes: Entries<Wipe> | undefined): Inked {
  if (!wipes) return area;
  const areas = boxAreas.get(wipes) ?? new Map<string, Inked>();
  boxAreas.set(wipes, areas.set(String([left, top, right, bottom]), area));
  return area;
}

/** Scales what remains of a box to the size of another one. */
function scaled({ area }: Inked, from: Box, to: Box): Inked {
  const x = (to.right - to.left) / (from.right - from.left || 1);
  const y = (to.bottom - to.top) / (from.bottom - from.top || 1);
  const scaledRing = (ring: Ring) =>
    ring.map((value, at) => (at % 2 === 0 ? to.left + x * (value - from.left) : to.top + y * (value - from.top)));
  return { area: area.map((piece) => piece.map(scaledRing)) };
}

function isSameBut(field: string, one: object, other: object): boolean {
  const names = new Set([...Object.keys(one), ...Object.keys(other)]);
  names.delete(field);
  return [...names].every((name) => one[name as never] === other[name as never]);
}
