import { clamp, type Size } from '#common';
import { type WheelSize, wheelSize } from '../wheel/index.ts';

/** Height of the bar below the wheel of a floating window. */
function barHeight({ width }: Size): number {
  return clamp(Math.round(width / 7), 32, 56);
}

/** The wheel's size for any window of the panel, from the smallest to full screen. */
export function panelWheelSize(window: Size, _covered: number, itemCount: number): WheelSize {
  // Leave room for the pointer beside the wheel.
  const chartWidth = Math.max(48, Math.round(0.89 * Math.min(window.width, window.height - barHeight(window))));
  const defaultSize = wheelSize(window, 0, itemCount);
  const outerCircle = Math.round(chartWidth / 13);
  return { ...defaultSize, chartWidth, innerCircle: Math.round(0.86 * outerCircle), outerCircle };
}
