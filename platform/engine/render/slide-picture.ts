import { type Box, Damage, meet } from '../boxes.ts';
import type { ObjectRecord, Slide } from '../document/document.ts';
import type { Wipe } from '../ink/eraser-stroke.ts';
import type { Grain } from '../ink/grain.ts';
import { ink } from '../ink/ink.ts';
import { trace } from '../ink/outline.ts';
import { drawThrough, partUnder, pixelsOf, type View } from './view.ts';

/** Draws what of a slide lies in a box, in slide units: on any canvas, at any size. */
export function drawObjects(
  context: CanvasRenderingContext2D,
  objects: readonly ObjectRecord[],
  grain: Grain,
  within: Box,
  wipes: readonly Wipe[] = [],
): void {
  let next = 0;
  for (const object of objects) {
    // Erasers under way have taken from the objects below them only.
    while (next < wipes.length && wipes[next]!.topOrder < object.order) wipeOut(context, wipes[next++]!);
    if (meet(ink.boundsOf(object), within)) ink.draw(context, object, grain);
  }
  while (next < wipes.length) wipeOut(context, wipes[next++]!);
}

/** The finished objects of a slide as one picture, of which only what changed is painted anew. */
export class SlidePicture {
  readonly canvas = document.createElement('canvas');
  readonly #context = this.canvas.getContext('2d')!;
  readonly #damage = new Damage();
  #view: View;
  #ratio = 1;

  constructor(view: View) {
    this.#view = view;
  }

  get view(): View {
    return this.#view;
  }

  /** Keeps what was painted where it can. */
  resize(width: number, height: number, ratio: number): void {
    const { canvas } = this;
    if (canvas.width === width && canvas.height === height && ratio === this.#ratio) return;
    const kept = ratio === this.#ratio && canvas.width > 0 && canvas.height > 0 ? copyOf(canvas) : undefined;
    canvas.width = width;
    canvas.height = height;
    this.#ratio = ratio;
    if (!kept) {
      this.damageAll();
      return;
    }
    this.#context.setTransform(1, 0, 0, 1, 0, 0);
    this.#context.drawImage(kept, 0, 0);
    if (width > kept.width) this.#damage.add({ left: kept.width, top: 0, right: width, bottom: height });
    if (height > kept.height) this.#damage.add({ left: 0, top: kept.height, right: width, bottom: height });
  }

  look(view: View): void {
    this.#view = view;
    this.damageAll();
  }

  damage(part: Box): void {
    this.#damage.add(pixelsOf(part, this.#view, this.#ratio));
  }

  damageAll(): void {
    this.#damage.take();
    this.#damage.add({ left: 0, top: 0, right: this.canvas.width, bottom: this.canvas.height });
  }

  /** Lays a new topmost object over the others. */
  add(object: ObjectRecord, grain: Grain): void {
    drawThrough(this.#context, this.#view, this.#ratio);
    ink.draw(this.#context, object, grain);
  }

  wipe(wipe: Wipe): void {
    drawThrough(this.#context, this.#view, this.#ratio);
    wipeOut(this.#context, wipe);
  }

  /** Paints anew what was damaged, and answers which parts of the slide those were. */
  repair(slide: Slide, grain: Grain, wipesOf: () => readonly Wipe[]): Box[] {
    if (this.#damage.isEmpty) return [];
    const wipes = wipesOf();
    const context = this.#context;
    return this.#damage.take().map((pixels) => {
      const part = partUnder(pixels, this.#view, this.#ratio);
      context.save();
      clearPixels(context, pixels);
      drawThrough(context, this.#view, this.#ratio);
      drawObjects(context, slide.objects, grain, part, wipes);
      context.restore();
      return part;
    });
  }
}

/** Empties some pixels and lets what follows draw only there. */
function clearPixels(context: CanvasRenderingContext2D, { left, top, right, bottom }: Box): void {
  context.setTransform(1, 0, 0, 1, 0, 0);
  context.beginPath();
  context.rect(left, top, right - left, bottom - top);
  context.clip();
  context.clearRect(left, top, right - left, bottom - top);
}

function wipeOut(context: CanvasRenderingContext2D, { area }: Wipe): void {
  context.globalCompositeOperation = 'destination-out';
  context.beginPath();
  trace(context, area);
  context.fill();
  context.globalCompositeOperation = 'source-over';
}

function copyOf(canvas: HTMLCanvasElement): HTMLCanvasElement {
  const copy = document.createElement('canvas');
  copy.width = canvas.width;
  copy.height = canvas.height;
  copy.getContext('2d')!.drawImage(canvas, 0, 0);
  return copy;
}
