import { writeZip } from '../file/zip.ts';
import type { Project } from '../project.ts';
import { drawWhole, scaleWithin } from '../render/draw-slide.ts';
import { encodePicture } from '../render/encode-picture.ts';
import { readySlide, wholeOf } from '../render/ready-slide.ts';
import { type ExportOptions, eachSlide } from './slides.ts';

/** Resolution (pixels per slide unit): sharp on a large screen and on half a page. */
const sharpness = 2;

/** Exports each slide as a PNG. Several come in a zip. */
export async function exportPictures(project: Project, options: ExportOptions): Promise<Blob> {
  const pictures = await eachSlide(project, options, (slide) => pictureOfSlide(project, slide));
  const [first, ...others] = pictures;
  if (first && others.length === 0) return first;
  const digits = String(pictures.length).length;
  const archive = await writeZip(
    pictures.map((content, at) => ({ name: `${String(at + 1).padStart(digits, '0')}.png`, content })),
  );
  return archive.slice(0, archive.size, 'application/zip');
}

async function pictureOfSlide(project: Project, slide: string): Promise<Blob> {
  const drawing = await readySlide(project, slide);
  const part = wholeOf(drawing);
  const scale = scaleWithin(part, sharpness);
  const size = { width: (part.right - part.left) * scale, height: (part.bottom - part.top) * scale };
  return encodePicture(await drawWhole({ ...drawing, part }, size));
}
