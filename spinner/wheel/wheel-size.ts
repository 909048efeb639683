import type { Size } from '#common';

export interface WheelSize {
  /** The side of the square in which the wheel is drawn. */
  chartWidth: number;
  /** Radii of the button in the middle and of the ring around it. */
  innerCircle: number;
  outerCircle: number;
  /** The size of the labels' letters in pixels, and how small those of a long name may become. */
  labelSize: number;
  smallestLabel: number;
}

/** Where the coloured rim ends, as a part of the wheel's radius. */
export const RIM = 1.035;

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

/** Beside the wheel in a narrow window, where the pointer stands out of it by a part of its size. */
const sides = (width: number) => Math.max(55, 0.2 * width - 65);

/** Of a window in which there is no room for a wheel. */
const SMALLEST = 48;

/** The wheel for a window, of which a drawer may cover a part. */
export function wheelSize(window: Size, covered: number, itemCount: number): WheelSize {
  const width = window.width < LEAST_WIDTH_BESIDE_DRAWER ? window.width : window.width - covered;
  const height = window.height > 500 ? window.height - 238 : Math.min(260, 1.16 * window.height - 150);
  const chartWidth = Math.max(SMALLEST, Math.min(width - sides(width), height));
  const [, innerCircle, outerCircle] = circles.find(([least]) => chartWidth >= least) ?? circles.at(-1)!;
  const side = Math.min(window.width, window.height);
  return {
    chartWidth,
    innerCircle,
    outerCircle,
    labelSize: labelSize(side, itemCount),
    // Large letters of a wheel with few items may become as small as those of one with many.
    smallestLabel: (2 / 3) * labelSize(side, Math.max(itemCount, MANY)),
  };
}

/** The bar under the wheel, with the air around both. */
const BAR = 96;

/** The wheel of a page with a header, which takes some of its room in a low window, as on a phone held sideways. */
export function wheelSizeUnder(header: number): typeof wheelSize {
  return (window, covered, itemCount) => {
    const size = wheelSize(window, covered, itemCount);
    const room = (window.height - header - BAR) / RIM;
    return { ...size, chartWidth: Math.max(SMALLEST, Math.min(size.chartWidth, room)) };
  };
}

const MANY = 11;

function labelSize(side: number, itemCount: number): number {
  return (side / (itemCount < MANY ? 17 : 30)) * (0.9 - itemCount / 100);
}
