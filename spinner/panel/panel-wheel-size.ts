import { clamp, type Size } from '#common';
import { type WheelSize, wheelSize } from '../wheel/index.ts';

/** The bar under the wheel of a floating window. The wheel has all the rest. */
export function barHeight({ width }: Size): number {
  return clamp(Math.round(width / 7), 32, 56);
}

/** From the smallest window of a panel to the whole screen. */
export function panelWheelSize(window: Size, _covered: number, itemCount: number): WheelSize {
  // Beside the wheel there must be room for its pointer.
  const chartWidth = Math.max(48, Math.round(0.89 * Math.min(window.width, window.height - barHeight(window))));
  const usual = wheelSize(window, 0, itemCount);
  const outerCircle = Math.round(chartWidth / 13);
  return { ...usual, chartWidth, innerCircle: Math.round(0.86 * outerCircle), outerCircle };
}
