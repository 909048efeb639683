import type { Box } from '../boxes.ts';
import type { LiveStretch } from '../ink/eraser-stroke.ts';
import type { Item } from './item.ts';
import { Layer } from './layer.ts';
import type { RenderState } from './paint.ts';
import { homeView, partUnder, sameView, type View } from './view.ts';

/** Maximum time and number of items for painting a new picture in one frame, while the view stays the same. */
const share = { time: 6, items: 300 };

/**
 * The same while nobody is drawing, as when the playhead of a recording is dragged. Longer frames don't matter then.
 */
const quickShare = { time: 16, items: 700 };

/**
 * Maximum time for painting all that has changed at once. If that takes longer, new objects appear in the next frames,
 * and other changes when a new picture is complete.
 */
const maxTime = 100;

/**
 * While the view moves, the number of items adapts to the frame rate. The browser does the actual painting after the
 * frame, so only the time until the next frame tells how long it took.
 */
const minItems = 10;
const slowFrame = 20;

/**
 * Zooming stretches the picture up to the first factor before a new one is painted. That one shows more than the view,
 * by the second factor.
 */
const maxStretch = 3;
const spareRoom = 1.6;

/** An unfinished picture, with the items to paint on it. */
interface Draft {
  readonly layer: Layer;
  readonly items: Item[];
  done: number;
}

/**
 * The picture of a slide in one view. When the view moves, only what comes into view is painted. When the zoom changes,
 * the picture is stretched while a new one is painted in parts, frame by frame.
 */
export class SlidePicture {
  #shown = new Layer();
  #draft: Draft | undefined;
  #spare: Layer | undefined;
  /** New topmost items that aren't painted yet, because the others before them have taken too long. */
  readonly #waiting = new Set<string>();
  /** How long new items were painted since the last frame. */
  #addingTime = 0;
  #isOutdated = false;
  /** Whether the picture lacks changes that take too long for a frame. */
  #isDamaged = false;
  #share = share;
  /** View and time of the last frame that painted an unfinished picture, and its number of items. */
  #last = { view: homeView, time: 0, items: minItems };
  #size = [0, 0, 1] as const as readonly [width: number, height: number, ratio: number];

  get canvas(): HTMLCanvasElement {
    return this.#shown.canvas;
  }

  get view(): View {
    return this.#shown.view;
  }

  resize(width: number, height: number, ratio: number): void {
    this.#size = [width, height, ratio];
    this.#shown.resize(width, height, ratio);
    this.#draft = undefined;
    this.#spare = undefined;
  }

  /**
   * Begins the picture of another slide. The old one is shown until the new one is complete. `isFree` means that nobody
   * is drawing.
   */
  outdate(isFree = false): void {
    this.#isOutdated = true;
    this.#share = isFree ? quickShare : share;
    this.#draft = undefined;
    this.#waiting.clear();
  }

  damage(part: Box): void {
    for (const layer of this.#layers()) layer.damage(part);
  }

  /** Repaints an object that has changed while everything around it stayed the same. */
  redraw(item: Item): void {
    for (const layer of this.#layers()) layer.redraw(item);
  }

  /** Paints a new topmost item. If there are too many at once, the next frames do that. */
  add(item: Item, moment: RenderState): void {
    this.#draft?.items.push(item);
    if (this.#isOutdated) return;
    if (this.#waiting.size > 0 || this.#addingTime > maxTime) {
      this.#waiting.add(item.id);
      return;
    }
    const start = performance.now();
    this.#shown.add([item], moment);
    this.#addingTime += performance.now() - start;
  }

  /** Whether a new item isn't painted yet. */
  isWaiting(id: string): boolean {
    return this.#waiting.has(id);
  }

  /** Called when an item has changed or is gone. Returns whether it was still waiting to be painted. */
  changed(id: string): boolean {
    return this.#waiting.delete(id);
  }

  wipe(stretch: LiveStretch): void {
    for (const layer of this.#layers()) layer.wipe(stretch);
  }

  /**
   * Continues to paint the picture for a view. Returns the parts of the slide that have changed. `isHurried` completes
   * it at once.
   */
  update(view: View, moment: RenderState, isHurried: boolean): Box[] {
    const isMoving = !isHurried && !sameView(view, this.#last.view);
    const changed: Box[] = [];
    this.#addingTime = 0;
    if (!this.#isOutdated) {
      const isThere = sameView(view, this.view) || this.#shift(view);
      this.#isDamaged = !isHurried && this.#shown.repairTime(moment) > maxTime;
      if (!this.#isDamaged) changed.push(...this.#shown.repair(this.#withoutWaiting(moment)));
      changed.push(...this.#addWaiting(moment, isHurried));
      const isComplete = isThere && !this.#isDamaged;
      if (isComplete) this.#draft = undefined;
      // While zooming, show the stretched picture as long as it fills the canvas and isn't too blurred.
      if (isComplete || (isMoving && !this.#draft && this.#reaches(view))) {
        this.#last = { ...this.#last, view, time: performance.now() };
        return changed;
      }
    }
    if (!isMoving && this.#draft && !sameView(this.#draft.layer.view, view)) this.#draft = undefined;
    this.#draft ??= this.#begin(isMoving && !this.#isOutdated ? this.#wider(view) : view, moment);
    this.#paint(this.#draft, moment, isHurried ? this.#draft.items.length : this.#itemsFor(view, isMoving), isHurried);
    return this.#draft ? changed : [this.#shown.part];
  }

  /** Whether the picture for a view is complete. Otherwise another frame is needed. */
  isFinished(view: View): boolean {
    return !this.#isOutdated && !this.#isDamaged && this.#waiting.size === 0 && sameView(view, this.view);
  }

  #addWaiting(moment: RenderState, isHurried: boolean): Box[] {
    const start = performance.now();
    const added: Box[] = [];
    for (const id of this.#waiting) {
      if (!isHurried && performance.now() - start > quickShare.time) break;
      this.#waiting.delete(id);
      const item = moment.scene.item(id);
      if (!item) continue;
      this.#shown.add([item], moment);
      added.push(item.box);
    }
    return added;
  }

  #withoutWaiting(moment: RenderState): RenderState {
    if (this.#waiting.size === 0) return moment;
    return { ...moment, carried: new Set([...moment.carried, ...this.#waiting]) };
  }

  #shift(view: View): boolean {
    const spare = this.#spare ?? new Layer();
    this.#spare = spare;
    if (!spare.shift(this.#shown, view)) return false;
    this.#spare = this.#shown;
    this.#shown = spare;
    return true;
  }

  #reaches(view: View): boolean {
    const [width, height, ratio] = this.#size;
    const part = partUnder({ left: 0, top: 0, right: width, bottom: height }, view, ratio);
    const { left, top, right, bottom } = this.#shown.part;
    const isWithin = part.left >= left && part.top >= top && part.right <= right && part.bottom <= bottom;
    return isWithin && view.zoom / this.view.zoom < maxStretch;
  }

  /** Returns a view that shows more, so that further zooming doesn't soon need another picture. */
  #wider({ x, y, zoom }: View): View {
    const [width, height, ratio] = this.#size;
    const margin = (spareRoom - 1) / 2 / zoom / ratio;
    return { x: x - width * margin, y: y - height * margin, zoom: zoom / spareRoom };
  }

  #paint(draft: Draft, moment: RenderState, count: number, isHurried: boolean): void {
    const { items, layer } = draft;
    const start = performance.now();
    const last = Math.min(items.length, draft.done + count);
    while (draft.done < last && (isHurried || performance.now() - start < this.#share.time)) {
      layer.add(items.slice(draft.done, draft.done + 1), moment);
      draft.done += 1;
    }
    if (draft.done < items.length) return;
    // Repaint what has changed since this picture was begun. If that takes too long, the next picture shows it.
    this.#isDamaged = !isHurried && layer.repairTime(moment) > maxTime;
    if (!this.#isDamaged) layer.repair(moment);
    this.#spare = this.#shown;
    this.#shown = layer;
    this.#draft = undefined;
    this.#waiting.clear();
    this.#isOutdated = false;
    this.#share = share;
  }

  #itemsFor(view: View, isMoving: boolean): number {
    const time = performance.now();
    const wasSlow = time - this.#last.time > slowFrame;
    const { items } = this.#last;
    const next = Math.max(minItems, Math.min(wasSlow ? items / 2 : items * 1.25, share.items));
    this.#last = { view, time, items: next };
    return isMoving ? Math.round(next) : this.#share.items;
  }

  #begin(view: View, { scene }: RenderState): Draft {
    const layer = this.#spare ?? new Layer();
    this.#spare = undefined;
    layer.resize(...this.#size);
    layer.begin(view);
    return { layer, items: scene.within(layer.part), done: 0 };
  }

  #layers(): Layer[] {
    const shown = this.#isOutdated ? [] : [this.#shown];
    return this.#draft ? [...shown, this.#draft.layer] : shown;
  }
}
