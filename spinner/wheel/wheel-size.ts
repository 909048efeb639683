import type { Size } from '#common';

export interface WheelSize {
  /** The side of the square in which the wheel is drawn. */
  chartWidth: number;
  /** Radii of the button in the middle and of the ring around it. */
  innerCircle: number;
  outerCircle: number;
  /** In pixels, before the number of items makes the labels smaller. */
  labelFontBase: number;
}

/** From which width of the wheel on the button has which size. */
const circles = [
  [740, 49, 57],
  [600, 40, 46],
  [468, 31, 36],
  [364, 24, 28],
  [0, 15, 18],
] as const;

/** On a narrower page a drawer covers everything, and the wheel stays as it is behind it. */
const LEAST_WIDTH_BESIDE_DRAWER = 960;

/** Of a window in which there is no room for a wheel. */
const SMALLEST = 48;

/** The wheel for a window, of which a drawer may cover a part. */
export function wheelSize(window: Size, covered: number, itemCount: number): WheelSize {
  const width = window.width < LEAST_WIDTH_BESIDE_DRAWER ? window.width : window.width - covered;
  const height = window.height > 500 ? window.height - 238 : Math.min(260, 1.16 * window.height - 150);
  const chartWidth = Math.max(SMALLEST, Math.min(width - 55, height));
  const [, innerCircle, outerCircle] = circles.find(([least]) => chartWidth >= least) ?? circles.at(-1)!;
  const labelFontBase = Math.min(window.width, window.height) / (itemCount > 10 ? 30 : 17);
  return { chartWidth, innerCircle, outerCircle, labelFontBase };
}
