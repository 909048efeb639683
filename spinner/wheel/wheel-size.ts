import type { Size } from '#common';

export interface WheelSize {
  /** Side length of the wheel's square. */
  chartWidth: number;
  /** Radii of the button in the middle and of the ring around it. */
  innerCircle: number;
  outerCircle: number;
  /** Font size of the labels in pixels, and the minimum for long names. */
  labelSize: number;
  minLabelSize: number;
}

/** Outer edge of the coloured rim, as a share of the wheel's radius. */
export const RIM = 1.035;

/** Minimum width of the wheel, with the radii of the button and its ring. */
const circles = [
  [740, 49, 57],
  [600, 40, 46],
  [468, 31, 36],
  [364, 24, 28],
  [0, 15, 18],
] as const;

/** In a narrower window the drawer covers the whole page, and the wheel keeps its size. */
const MIN_WIDTH_BESIDE_DRAWER = 960;

/** Space beside the wheel in a narrow window. It includes the pointer, which sticks out in proportion to the wheel. */
const sides = (width: number) => Math.max(55, 0.2 * width - 65);

/** Minimum size of the wheel, for windows that are too small for it. */
const SMALLEST = 48;

/** The wheel's size in a window that the drawer may partly cover. */
export function wheelSize(window: Size, covered: number, itemCount: number): WheelSize {
  const width = window.width < MIN_WIDTH_BESIDE_DRAWER ? window.width : window.width - covered;
  const height = window.height > 500 ? window.height - 238 : Math.min(260, 1.16 * window.height - 150);
  const chartWidth = Math.max(SMALLEST, Math.min(width - sides(width), height));
  const [, innerCircle, outerCircle] = circles.find(([least]) => chartWidth >= least) ?? circles.at(-1)!;
  const side = Math.min(window.width, window.height);
  return {
    chartWidth,
    innerCircle,
    outerCircle,
    labelSize: labelSize(side, itemCount),
    // A wheel with few items has larger labels, but they may shrink as far as those of a wheel with many.
    minLabelSize: (2 / 3) * labelSize(side, Math.max(itemCount, MANY)),
  };
}

/** Height of the bar below the wheel, including margins. */
const BAR = 96;

/**
 * Like `wheelSize`, for a page with a header. In a low window, such as a phone in landscape, the wheel shrinks to fit.
 */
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
