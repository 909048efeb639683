import { clamp, type Size } from '#common';
import { type WheelSize, wheelSize } from '../wheel/index.ts';

/** The bar under the wheel of a floating window. The wheel has all the rest. */
export function barHeight({ width }: Size): number {
  return clamp(Math.round(width / 7), 32, 56);
}

/** From the smallest window of a panel to the whole screen. */
export function panelWheelSize(window: Size, _covered: number, itemCount: number): WheelSize {
  const margin = clamp(window.width / 24, 8, 32);
  const chartWidth = Math.max(48, Math.min(window.width, window.height - barHeight(window)) - 2 * margin);
  const usual = wheelSize(window, 0, itemCount);
  const outerCircle = Math.round(chartWidth / 13);
  return { ...usual, chartWidth, innerCircle: Math.round(0.86 * outerCircle), outerCircle };
}
