import { Grain } from '../../ink/grain.ts';
import type { Project } from '../../project.ts';
import type { Transform } from '../../records/index.ts';
import { paintBackground } from '../../render/background.ts';
import { drawItems } from '../../render/draw-slide.ts';
import type { Item, Surface } from '../../render/item.ts';
import { readySlide, wholeOf } from '../../render/ready-slide.ts';
import { type ExportOptions, eachSlide } from '../slides.ts';
import { matrixOf, showPicture } from './operators.ts';
import { OnlyOnCanvas, PdfCanvas } from './pdf-canvas.ts';
import { PdfFile } from './pdf-file.ts';
import { PdfText } from './pdf-text.ts';

/** A unit of the slide is half a point, as for other programs: a wide slide is as large as theirs. */
const unit = 0.5;
/** No page is wider or higher (points). */
const longestSide = 14_400;

/** Pixels to a unit of the slide, in whatever must be a picture: 300 to an inch. */
const sharpness = 300 / 144;

/** The board as a PDF with a page for each slide. What can be is outlines and text, so it is sharp at any size. */
export async function exportPdf(project: Project, options: ExportOptions): Promise<Blob> {
  const file = await PdfFile.create(project.record.name);
  const text = new PdfText(file);
  // All slides lie on the same paper. What it gives a canvas a PDF can't take.
  const grains = { outlines: new Grain(sharpness), pictures: new Grain(sharpness) };
  await eachSlide(project, options, (slide) => addSlide(project, slide, { file, text, grains, options }));
  text.finish();
  return file.save();
}

interface Making {
  readonly file: PdfFile;
  readonly text: PdfText;
  readonly grains: { readonly outlines: Grain; readonly pictures: Grain };
  readonly options: ExportOptions;
}

async function addSlide(project: Project, slide: string, { file, text, grains, options }: Making): Promise<void> {
  const drawing = await readySlide(project, slide);
  const part = wholeOf(drawing);
  const [width, height] = [part.right - part.left, part.bottom - part.top];
  const scale = Math.min(unit, longestSide / width, longestSide / height);
  const page: Transform = [scale, 0, 0, -scale, -part.left * scale, part.bottom * scale];
  const canvas = new PdfCanvas({ file, text, page, sharpness });
  const { pictures } = drawing;
  const surface = { scale: sharpness, pictures, part, again: () => {}, isInView: () => true };
  const surfaces = {
    outlines: { ...surface, grain: grains.outlines },
    pictures: { ...surface, grain: grains.pictures },
  };
  const content = [`${matrixOf(page)} cm\n`];
  const { background, size } = drawing;
  if (background) content.push(canvas.record((context) => paintBackground(context, background, 1, part, size)));
  for (const item of [...drawing.scene.items]) {
    options.signal?.throwIfAborted();
    content.push(...(await drawItem(item, surfaces, canvas, file)));
    await file.settle();
  }
  await file.addPage(width * scale, height * scale, content);
}

interface Surfaces {
  readonly outlines: Surface;
  readonly pictures: Surface;
}

async function drawItem(
  item: Item,
  { outlines, pictures }: Surfaces,
  canvas: PdfCanvas,
  file: PdfFile,
): Promise<string[]> {
  if (!item.isSeen) return [];
  const asPicture = (drawn: HTMLCanvasElement) => {
    const { left, top, right, bottom } = item.box;
    return showPictureIn(file.picture(drawn), [right - left, 0, 0, bottom - top, left, top]);
  };
  const { hasShadow } = item.record;
  canvas.ignoresShadows = hasShadow === true;
  try {
    await outlines.pictures.complete(() => canvas.rehearse((context) => item.draw(context, outlines)));
    const drawn = canvas.record((context) => item.draw(context, outlines));
    return hasShadow ? [asPicture(shadowOf(item, pictures)), drawn] : [drawn];
  } catch (error) {
    if (!(error instanceof OnlyOnCanvas)) throw error;
    return [asPicture(await drawItems([item], pictures, sharpness))];
  }
}

function showPictureIn(name: string, square: Transform): string {
  return `q\n${showPicture(name, square)}Q\n`;
}

/** The shadow alone: what throws it is drawn so far beside the canvas that only that falls on it. */
function shadowOf(item: Item, surface: Surface): HTMLCanvasElement {
  const { left, top, right, bottom } = item.box;
  const canvas = document.createElement('canvas');
  canvas.width = Math.ceil((right - left) * surface.scale);
  canvas.height = Math.ceil((bottom - top) * surface.scale);
  const context = canvas.getContext('2d')!;
  context.setTransform(surface.scale, 0, 0, surface.scale, -left * surface.scale - canvas.width, -top * surface.scale);
  context.shadowOffsetX = canvas.width;
  item.draw(context, surface);
  return canvas;
}
