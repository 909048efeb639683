import type { Point, Size } from '#common';
import { type Box, Damage } from '../boxes.ts';
import type { ObjectRecord, Slide } from '../document/document.ts';
import type { EraserStroke } from '../ink/eraser-stroke.ts';
import { Grain } from '../ink/grain.ts';
import { ink } from '../ink/ink.ts';
import type { InkStroke } from '../ink/ink-stroke.ts';
import { boxOf } from '../ink/outline.ts';
import { clearPixels, SlidePicture } from './slide-picture.ts';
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
  readonly #strokes = new Set<InkStroke>();
  readonly #erasers = new Set<EraserStroke>();
  readonly #picture = new SlidePicture(homeView);
  readonly #damage = new Damage();
  #slide: Slide;
  #view = homeView;
  #ratio = 0;
  #grain = new Grain(1);
  #background: string | undefined;
  #frame: number | undefined;
  #isGone = false;

  /** `topOrder` gives the order of the topmost object that there has ever been. */
  constructor(screen: Screen, slide: Slide, topOrder: () => number) {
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

  show(slide: Slide): void {
    this.#slide = slide;
    this.#picture.damageAll();
    this.request();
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
    if ('wipes' in stroke) this.#erasers.add(stroke);
    else this.#strokes.add(stroke);
    this.request();
  }

  /** The stroke goes from the board: what it became, if anything, is in the document. */
  end(stroke: InkStroke | EraserStroke): void {
    if ('wipes' in stroke) {
      // What was wiped out may have survived, as after a cancelled gesture.
      if (this.#erasers.delete(stroke)) for (const { area } of stroke.wipes) this.#picture.damage(boxOf(area));
    } else if (this.#strokes.delete(stroke)) {
      for (const piece of stroke.pieces) this.#damage.add(this.#pixels(boxOf(piece)));
    }
    this.request();
  }

  objectChanged(before: ObjectRecord | undefined, after: ObjectRecord | undefined): void {
    const isNewOnTop = !before && after === this.#slide.objects.at(-1);
    if (after && isNewOnTop) this.#picture.add(after, this.#grain);
    for (const part of ink.differences(before, after)) {
      if (isNewOnTop) this.#damage.add(this.#pixels(part));
      else this.#picture.damage(part);
    }
    this.request();
  }

  /** Asks for a frame. Pointer moves come just before one, so ink is shown in the frame in which the hand moved. */
  request(): void {
    if (!this.#isGone) this.#frame ??= requestAnimationFrame(() => this.#paint());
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
    const { canvas } = this.#screen;
    canvas?.getContext('2d')?.reset();
  }

  #paint(): void {
    if (this.#frame !== undefined) cancelAnimationFrame(this.#frame);
    this.#frame = undefined;
    const canvas = this.#screen.canvas;
    const context = canvas?.getContext('2d');
    if (!context) return;

    for (const eraser of this.#erasers) {
      const wipe = eraser.advance(this.#topOrder());
      if (!wipe) continue;
      this.#picture.wipe(wipe);
      this.#damage.add(this.#pixels(boxOf(wipe.area)));
    }
    const wipes = [...this.#erasers].flatMap((eraser) => eraser.wipes);
    wipes.sort((one, other) => one.topOrder - other.topOrder);
    for (const part of this.#picture.repair(this.#slide, this.#grain, wipes)) this.#damage.add(this.#pixels(part));
    for (const stroke of this.#strokes) {
      const changed = stroke.update();
      if (changed) this.#damage.add(this.#pixels(changed));
    }
    for (const pixels of this.#damage.take()) this.#copy(context, pixels);
  }

  #copy(context: CanvasRenderingContext2D, pixels: Box): void {
    const { left, top, right, bottom } = pixels;
    context.save();
    clearPixels(context, pixels);
    if (this.#background) {
      context.fillStyle = this.#background;
      context.fillRect(left, top, right - left, bottom - top);
    }
    const { canvas, view } = this.#picture;
    if (!sameView(view, this.#view)) {
      const scale = this.#view.zoom / view.zoom;
      const shift = this.#view.zoom * this.#ratio;
      context.setTransform(scale, 0, 0, scale, (view.x - this.#view.x) * shift, (view.y - this.#view.y) * shift);
    }
    context.drawImage(canvas, 0, 0);
    drawThrough(context, this.#view, this.#ratio);
    const part = partUnder(pixels, this.#view, this.#ratio);
    for (const stroke of this.#strokes) stroke.draw(context, this.#grain, part);
    context.restore();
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

function wholeOf({ width, height }: HTMLCanvasElement): Box {
  return { left: 0, top: 0, right: width, bottom: height };
}
