import { QUILVANE_FONT_FAMILY } from '../tokens/type-scale.ts';

const LETTER_SPACING = 0.32;

let surface: CanvasRenderingContext2D | null | undefined;

/** Width of a text in pixels in the library's font. 0 without a canvas. */
export function measureText(text: string, size: number): number {
  surface ??= document.createElement('canvas').getContext('2d');
  if (!text || !surface) return 0;
  surface.font = `400 ${size}px ${QUILVANE_FONT_FAMILY}`;
  return surface.measureText(text).width + LETTER_SPACING * text.length;
}
