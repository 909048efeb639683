import type { Transform } from '../../records/index.ts';
import { multiply } from '../../transform.ts';

/** Writes operators of a PDF. Its numbers can't have exponents. */

/** Rounds a position, a letter's width or a colour to a precision that is still invisible. */
export function short(value: number, parts = 100): string {
  return String(Math.round(value * parts) / parts || 0);
}

/** Keeps six decimals, because a transform multiplies rounding errors. */
export function exact(value: number): string {
  const text = value.toFixed(6);
  return text.replace(/\.?0+$/, '') || '0';
}

export function matrixOf(transform: Transform): string {
  return transform.map(exact).join(' ');
}

/**
 * Shows a picture. In a PDF it fills a square of one unit, and y points up. `square` is the transform of that square on
 * the slide, where y points down.
 */
export function showPicture(name: string, square: Transform): string {
  return `${matrixOf(multiply(square, [1, 0, 0, -1, 0, 1]))} cm /${name} Do\n`;
}
