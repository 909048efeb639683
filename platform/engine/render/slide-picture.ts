import type { Box } from '../boxes.ts';
import type { LiveStretch } from '../ink/eraser-stroke.ts';
import type { Item } from './item.ts';
import { Layer } from './layer.ts';
import type { Moment } from './paint.ts';
import { homeView, partUnder, sameView, type View } from './view.ts';

/** In one frame so many milliseconds go into a picture that isn't shown yet, and so many items while the hand rests. */
const share = { time: 6, items: 300 };

/** The same while nobody draws, as when a recording is sought through: a longer frame disturbs no hand. */
const quickShare = { time: 16, items: 700 };

/**
 * While the hand moves it are as many as the browser keeps up with. It paints what it was told only after the frame, so
 * nothing but the time until the next one says how much that was.
 */
const fewestItems = 10;
const slowFrame = 20;

/** A picture is stretched to so many times its size before the hand rests, and shows so many times as much. */
const mostStretch = 3;
const spareRoom = 1.6;

/** A picture in the making: the items that are still to be painted on it. */
interface Draft {
  readonly layer: Layer;
  readonly items: readonly Item[];
  done: number;
}

/**
 * The picture of a slide from one point of view. Where the slide is pushed, what comes into view is painted at once. For
 * another zoom the picture is stretched, while a new one comes to be a little in every frame and then takes its place.
 */
export class SlidePicture {
  #shown = new Layer();
  #draft: Draft | undefined;
  #spare: Layer | undefined;
  #isOutdated = false;
  #share = share;
  /** The view and the time of the last frame that had a picture in the making, and how many items that painted. */
  #last = { view: homeView, time: 0, items: fewestItems };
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

  /** Another slide is to be shown: the old one stays until the new one is painted. `isFree` says that nobody draws. */
  outdate(isFree = false): void {
    this.#isOutdated = true;
    this.#share = isFree ? quickShare : share;
    this.#draft = undefined;
  }

  damage(part: Box): void {
    for (const layer of this.#layers()) layer.damage(part);
  }

  /** An object looks different, and nothing around it does. */
  redraw(item: Item): void {
    for (const layer of this.#layers()) layer.redraw(item);
  }

  /** Lays a new topmost item over the others. */
  add(item: Item, moment: Moment): void {
    if (!this.#isOutdated) this.#shown.add([item], moment);
    this.#draft?.layer.damage(item.box);
  }

  wipe(stretch: LiveStretch): void {
    for (const layer of this.#layers()) layer.wipe(stretch);
  }

  /**
   * Brings the picture nearer to what is to be seen. Answers which parts of the slide have changed; `isHurried` leaves
   * nothing for later.
   */
  update(view: View, moment: Moment, isHurried: boolean): Box[] {
    const isMoving = !isHurried && !sameView(view, this.#last.view);
    const changed: Box[] = [];
    if (!this.#isOutdated) {
      const isThere = sameView(view, this.view) || this.#shift(view);
      changed.push(...this.#shown.repair(moment));
      if (isThere) this.#draft = undefined;
      // A hand that zooms gets the picture stretched, as long as that fills the canvas and is no mere blur.
      if (isThere || (isMoving && !this.#draft && this.#reaches(view))) {
        this.#last = { ...this.#last, view, time: performance.now() };
        return changed;
      }
    }
    if (!isMoving && this.#draft && !sameView(this.#draft.layer.view, view)) this.#draft = undefined;
    this.#draft ??= this.#begin(isMoving && !this.#isOutdated ? this.#wider(view) : view, moment);
    this.#paint(this.#draft, moment, isHurried ? this.#draft.items.length : this.#itemsFor(view, isMoving), isHurried);
    return this.#draft ? changed : [this.#shown.part];
  }

  /** Whether the next frame must go on with it. */
  isFinished(view: View): boolean {
    return !this.#isOutdated && sameView(view, this.view);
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
    return isWithin && view.zoom / this.view.zoom < mostStretch;
  }

  /** Shows more than a view does, so that a hand that goes on zooming needs no other picture soon. */
  #wider({ x, y, zoom }: View): View {
    const [width, height, ratio] = this.#size;
    const margin = (spareRoom - 1) / 2 / zoom / ratio;
    return { x: x - width * margin, y: y - height * margin, zoom: zoom / spareRoom };
  }

  #paint(draft: Draft, moment: Moment, count: number, isHurried: boolean): void {
    const { items, layer } = draft;
    const start = performance.now();
    const last = Math.min(items.length, draft.done + count);
    while (draft.done < last && (isHurried || performance.now() - start < this.#share.time)) {
      const next = Math.min(draft.done + 10, last);
      layer.add(items.slice(draft.done, next), moment);
      draft.done = next;
    }
    if (draft.done < items.length) return;
    // What has changed since the picture was begun.
    layer.repair(moment);
    this.#spare = this.#shown;
    this.#shown = layer;
    this.#draft = undefined;
    this.#isOutdated = false;
    this.#share = share;
  }

  #itemsFor(view: View, isMoving: boolean): number {
    const time = performance.now();
    const wasSlow = time - this.#last.time > slowFrame;
    const { items } = this.#last;
    const next = Math.max(fewestItems, Math.min(wasSlow ? items / 2 : items * 1.25, share.items));
    this.#last = { view, time, items: next };
    return isMoving ? Math.round(next) : this.#share.items;
  }

  #begin(view: View, { scene }: Moment): Draft {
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
