import type { Size } from '#common';
import { ImportFit } from './vocabulary.ts';

/** The size that an imported object gets on a slide. It keeps its aspect ratio. */
export function fitted({ width, height }: Size, slide: Size, fit: ImportFit): Size {
  const scale = Math.min(slide.width / width, slide.height / height);
  const isChanged =
    fit === ImportFit.FitToProjectSize ||
    (fit === ImportFit.DecreaseToProjectSize && scale < 1) ||
    (fit === ImportFit.IncreaseToProjectSize && scale > 1);
  return isChanged ? { width: width * scale, height: height * scale } : { width, height };
}
