import type { Box } from '../boxes.ts';
import type { LiveStretch } from '../ink/eraser-stroke.ts';
import type { Item } from './item.ts';
import { Layer } from './layer.ts';
import type { Moment } from './paint.ts';
import { sameView, type View } from './view.ts';

/** In one frame so many milliseconds go into a picture that isn't shown yet, and so many items. */
const share = { time: 6, items: 300 };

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

  /** Another slide is to be shown: the old one stays until the new one is painted. */
  outdate(): void {
    this.#isOutdated = true;
    this.#draft = undefined;
  }

  damage(part: Box): void {
    for (const layer of this.#layers()) layer.damage(part);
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
    if (!this.#isOutdated) {
      const isThere = sameView(view, this.view) || this.#shown.shift(view);
      const changed = this.#shown.repair(moment);
      if (isThere) {
        this.#draft = undefined;
        return changed;
      }
      this.#advance(view, moment, isHurried);
      return this.#draft ? changed : [this.#shown.part];
    }
    this.#advance(view, moment, isHurried);
    return this.#draft ? [] : [this.#shown.part];
  }

  /** Whether the next frame must go on with it. */
  isFinished(view: View): boolean {
    return !this.#isOutdated && sameView(view, this.view);
  }

  #advance(view: View, moment: Moment, isHurried: boolean): void {
    if (isHurried && this.#draft && !sameView(this.#draft.layer.view, view)) this.#draft = undefined;
    this.#draft ??= this.#begin(view, moment);
    const draft = this.#draft;
    const { items, layer } = draft;
    const start = performance.now();
    const last = isHurried ? items.length : Math.min(items.length, draft.done + share.items);
    while (draft.done < last && (isHurried || performance.now() - start < share.time)) {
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
