import type { Size } from '#common';
import { type Box, unite } from '../boxes.ts';
import { Grain } from '../ink/grain.ts';
import type { Background } from '../records/index.ts';
import { paintBackground } from './background.ts';
import type { Item, Surface } from './item.ts';
import type { Scene } from './scene.ts';
import { drawThrough } from './view.ts';

export interface SlideDrawing {
  readonly scene: Scene;
  /** Without one what lies below shows. */
  readonly background?: Background;
  /** Of the slide. */
  readonly size: Size;
  /** The part of the slide that fills the canvas. */
  readonly part: Box;
  readonly pictures: Surface['pictures'];
}

/** Draws a slide on any canvas, as large as that is: for thumbnails, pictures and export. */
export function drawSlide(
  context: CanvasRenderingContext2D,
  { scene, background, size, part, pictures }: SlideDrawing,
): void {
  const { width } = context.canvas;
  const zoom = width / (part.right - part.left);
  context.save();
  drawThrough(context, { x: part.left, y: part.top, zoom }, 1);
  if (background) paintBackground(context, background, zoom, part, size);
  const surface = {
    grain: new Grain(1),
    scale: zoom,
    pictures,
    part,
    again: () => {},
    isInView: () => true,
  };
  for (const item of scene.within(part)) item.draw(context, surface);
  context.restore();
}

/** Draws a slide on a canvas of its own, with every picture as sharp as that shows it. */
export async function drawWhole(drawing: SlideDrawing, { width, height }: Size): Promise<HTMLCanvasElement> {
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(width);
  canvas.height = Math.round(height);
  const context = canvas.getContext('2d')!;
  await drawing.pictures.complete(() => {
    context.reset();
    drawSlide(context, drawing);
  });
  return canvas;
}

/** Some objects alone on a canvas that just holds them. Where that would be too large they are drawn smaller. */
export async function drawItems(
  items: readonly Item[],
  { grain, pictures }: Pick<Surface, 'grain' | 'pictures'>,
  sharpness: number,
): Promise<HTMLCanvasElement> {
  const part = items.map(({ box }) => box).reduce(unite);
  const { left, top, right, bottom } = part;
  const scale = scaleWithin(part, sharpness);
  const canvas = document.createElement('canvas');
  canvas.width = Math.max(1, Math.ceil((right - left) * scale));
  canvas.height = Math.max(1, Math.ceil((bottom - top) * scale));
  const context = canvas.getContext('2d')!;
  const surface = { grain, pictures, scale, part, again: () => {}, isInView: () => true };
  await pictures.complete(() => {
    context.reset();
    drawThrough(context, { x: left, y: top, zoom: scale }, 1);
    for (const item of items) item.draw(context, surface);
  });
  return canvas;
}

/** Browsers have no larger canvases, and pictures of this size open everywhere (pixels). */
const [mostPixels, longestSide] = [40e6, 16_000];

/** How many pixels a unit may have at most, so that a canvas still holds a part of a slide. */
export function scaleWithin({ left, top, right, bottom }: Box, scale: number): number {
  const [width, height] = [Math.max(right - left, 1), Math.max(bottom - top, 1)];
  return Math.min(scale, Math.sqrt(mostPixels / width / height), longestSide / width, longestSide / height);
}

/** Rejects when the browser can't make a picture of the canvas, as of one that is too large. */
export function pictureOf(canvas: HTMLCanvasElement, type = 'image/png', quality?: number): Promise<Blob> {
  return new Promise((resolve, reject) => {
    canvas.toBlob((blob) => (blob ? resolve(blob) : reject(new Error('The picture is too large'))), type, quality);
  });
}
