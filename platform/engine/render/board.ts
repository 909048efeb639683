import type { Point, Size } from '#common';
import { type Box, Damage } from '../boxes.ts';
import type { ObjectRecord, Slide } from '../document/document.ts';
import { EraserStroke, type Wipe } from '../ink/eraser-stroke.ts';
import { Grain } from '../ink/grain.ts';
import { ink } from '../ink/ink.ts';
import type { InkStroke } from '../ink/ink-stroke.ts';
import { boxOf } from '../ink/outline.ts';
import { SlidePicture } from './slide-picture.ts';
import { type Corner, Stage } from './stage.ts';
import { drawThrough, homeView, partUnder, pixelsOf, sameView, type View } from './view.ts';

/** The canvas that a board is shown on. */
export interface Screen {
  readonly canvas: HTMLCanvasElement | undefined;
  sizeInPixels(): Size;
  /** Pixels to a style pixel. */
  pixelRatio(): number;
}

/** Shows a slide with the strokes that are still under a hand. It paints once a frame, and only what changed. */
export class Board {
  readonly #screen: Screen;
  readonly #topOrder: () => number;
  readonly #failed: (error: unknown) => void;
  readonly #strokes = new Set<InkStroke>();
  readonly #erasers = new Set<EraserStroke>();
  readonly #picture = new SlidePicture(homeView);
  readonly #damage = new Damage();
  readonly #stage = new Stage();
  readonly #slide: Slide;
  #view = homeView;
  #ratio = 0;
  #grain = new Grain(1);
  #background: string | undefined;
  #frame: number | undefined;
  #isGone = false;

  /**
   * `topOrder` gives the order of the topmost object that there has ever been. `failed` is told of what goes wrong while
   * a frame is painted, where no caller could hear it.
   */
  constructor(screen: Screen, slide: Slide, topOrder: () => number, failed: (error: unknown) => void) {
    this.#failed = failed;
    this.#screen = screen;
    this.#slide = slide;
    this.#topOrder = topOrder;
    this.resize();
  }

  get view(): View {
    return this.#view;
  }

  /** Of the canvas, in style pixels. */
  get size(): Size {
    const { width, height } = this.#picture.canvas;
    return { width: width / this.#ratio, height: height / this.#ratio };
  }

  /** While a zoom goes on the picture is only stretched; `isSettled` paints it anew. */
  look(view: View, isSettled: boolean): void {
    this.#view = view;
    if (isSettled && !sameView(this.#picture.view, view)) this.#picture.look(view);
    this.#damageAll();
  }

  /** Without a colour whatever lies under the canvas shows. */
  setBackground(color: string | undefined): void {
    this.#background = color;
    this.#damageAll();
  }

  /** A canvas that has changed its size is empty: it is filled before the browser shows it. */
  resize(): void {
    const ratio = this.#screen.pixelRatio();
    const { width, height } = this.#screen.sizeInPixels();
    if (ratio !== this.#ratio) this.#grain = new Grain(ratio);
    this.#ratio = ratio;
    this.#picture.resize(Math.floor(width), Math.floor(height), ratio);
    this.#damageAll();
    this.#paint();
  }

  begin(stroke: InkStroke | EraserStroke): void {
    if (stroke instanceof EraserStroke) this.#erasers.add(stroke);
    else this.#strokes.add(stroke);
    this.request();
  }

  /** The stroke goes from the board: what it became, if anything, is in the document. */
  end(stroke: InkStroke | EraserStroke): void {
    if (stroke instanceof EraserStroke) {
      // What was wiped out may have survived, as after a cancelled gesture.
      if (this.#erasers.delete(stroke)) for (const { area } of stroke.wipes) this.#picture.damage(boxOf(area));
    } else if (this.#strokes.delete(stroke)) {
      for (const piece of stroke.pieces) this.#damage.add(this.#pixels(boxOf(piece)));
    }
    this.request();
  }

  objectChanged(before: ObjectRecord | undefined, after: ObjectRecord | undefined): void {
    const isNewOnTop = !before && after === this.#slide.objects.at(-1) && !this.#isWiped(after);
    if (after && isNewOnTop) this.#picture.add(after, this.#grain);
    for (const part of ink.differences(before, after)) {
      if (isNewOnTop) this.#damage.add(this.#pixels(part));
      else this.#picture.damage(part);
    }
    this.request();
  }

  /** Asks for a frame. Pointer moves come just before one, so ink is shown in the frame in which the hand moved. */
  request(): void {
    if (!this.#isGone) this.#frame ??= requestAnimationFrame(this.#paintFrame);
  }

  /** The colour at a place of the canvas, given in style pixels: red, green, blue and alpha. */
  colorAt({ x, y }: Point): Uint8ClampedArray | undefined {
    this.#paint();
    const pixel = document.createElement('canvas').getContext('2d')!;
    const { canvas } = this.#screen;
    if (!canvas) return;
    pixel.drawImage(canvas, -Math.floor(x * this.#ratio), -Math.floor(y * this.#ratio));
    return pixel.getImageData(0, 0, 1, 1).data;
  }

  destroy(): void {
    if (this.#frame !== undefined) cancelAnimationFrame(this.#frame);
    this.#isGone = true;
    contextOf(this.#screen.canvas)?.reset();
  }

  readonly #paintFrame = (): void => {
    try {
      this.#paint();
    } catch (error) {
      this.#failed(error);
    }
  };

  #paint(): void {
    if (this.#frame !== undefined) cancelAnimationFrame(this.#frame);
    this.#frame = undefined;
    const context = contextOf(this.#screen.canvas);
    if (!context) return;

    for (const eraser of this.#erasers) {
      const wipes = eraser.advance(this.#topOrder());
      for (const wipe of wipes) {
        this.#picture.wipe(wipe);
        this.#damage.add(this.#pixels(boxOf(wipe.area)));
      }
      if (wipes.length > 0) for (const object of this.#slide.objects) eraser.leftOf(object);
    }
    const repaired = this.#picture.repair(this.#slide, this.#grain, () => this.#wipes());
    for (const part of repaired) this.#damage.add(this.#pixels(part));
    for (const stroke of this.#strokes) {
      const changed = stroke.update(performance.now());
      if (changed) this.#damage.add(this.#pixels(changed));
      if (stroke.isAhead) this.request();
    }
    this.#stage.show(context, this.#damage.take(), (...args) => this.#compose(...args));
  }

  #compose(context: CanvasRenderingContext2D, pixels: Box, corner: Corner): void {
    const { left, top, right, bottom } = pixels;
    const rect = [left - corner.left, top - corner.top, right - left, bottom - top] as const;
    context.save();
    context.setTransform(1, 0, 0, 1, 0, 0);
    context.beginPath();
    context.rect(...rect);
    context.clip();
    context.clearRect(...rect);
    if (this.#background) {
      context.fillStyle = this.#background;
      context.fillRect(...rect);
    }
    const { canvas, view } = this.#picture;
    const scale = this.#view.zoom / view.zoom;
    const shift = this.#view.zoom * this.#ratio;
    const x = (view.x - this.#view.x) * shift - corner.left;
    const y = (view.y - this.#view.y) * shift - corner.top;
    context.setTransform(scale, 0, 0, scale, x, y);
    context.drawImage(canvas, 0, 0);
    drawThrough(context, this.#view, this.#ratio, corner);
    const part = partUnder(pixels, this.#view, this.#ratio);
    for (const stroke of this.#strokes) stroke.draw(context, this.#grain, part);
    context.restore();
  }

  /** What the erasers under way have done, from the first to the last. */
  #wipes(): Wipe[] {
    const wipes = [...this.#erasers].flatMap((eraser) => eraser.wipes);
    return wipes.sort((one, other) => one.topOrder - other.topOrder);
  }

  /** Whether an eraser under way may have passed over an object: one that comes back, as after an undo. */
  #isWiped(object: ObjectRecord | undefined): boolean {
    return [...this.#erasers].some(({ wipes }) => wipes.some(({ topOrder }) => topOrder >= (object?.order ?? 0)));
  }

  #pixels(part: Box): Box {
    return pixelsOf(part, this.#view, this.#ratio);
  }

  #damageAll(): void {
    this.#damage.take();
    this.#damage.add(wholeOf(this.#picture.canvas));
    this.request();
  }
}

/**
 * Such a context shows ink as early as the browser can, and spares it a copy of the whole canvas for every frame. Whoever
 * asks a canvas for its context first decides on that.
 */
function contextOf(canvas: HTMLCanvasElement | undefined): CanvasRenderingContext2D | null | undefined {
  return canvas?.getContext('2d', { desynchronized: true });
}

function wholeOf({ width, height }: HTMLCanvasElement): Box {
  return { left: 0, top: 0, right: width, bottom: height };
}
