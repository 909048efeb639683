import type { TimerFormatter } from '../../settings/index.ts';
import { fromSeconds, HOUR, spokenDuration } from '../../time/index.ts';
import type { Countdown } from './countdown.ts';

/** The value to show on the dial, of 60: minutes, rounded up, or seconds if less than a minute was set. */
export function dialValue({ left, setTime }: Pick<Countdown, 'left' | 'setTime'>): number {
  return Math.min(60, setTime < 60 ? left : Math.ceil(left / 60));
}

/** SVG path of the sector between two angles, in degrees clockwise from the top. */
export function sectorPath(cx: number, cy: number, r: number, start: number, end: number): string {
  const from = pointAt(end, r);
  const to = pointAt(start, r);
  const isLarge = end - start > 180 ? 1 : 0;
  return ['M', cx + from.x, cy + from.y, 'A', r, r, 0, isLarge, 0, cx + to.x, cy + to.y, 'L', cx, cy, 'Z'].join(' ');
}

/** Point on a circle around the origin in a direction, in degrees clockwise from the top. */
export function pointAt(degrees: number, radius: number): { x: number; y: number } {
  const angle = ((degrees - 90) * Math.PI) / 180;
  return { x: radius * Math.cos(angle), y: radius * Math.sin(angle) };
}

/** The same point as attributes of an SVG circle. */
export function centerAt(degrees: number, radius: number): { cx: number; cy: number } {
  const { x, y } = pointAt(degrees, radius);
  return { cx: x, cy: y };
}

/**
 * The minute at a point, from 1 to 60. `x` and `y` are relative to the centre. On the numbers, only multiples of five
 * are returned.
 */
export function minuteAt(x: number, y: number, numbersEnd: number): number {
  const step = Math.hypot(x, y) < numbersEnd ? 5 : 1;
  const minute = Math.round((Math.atan2(x, -y) * 30) / Math.PI / step) * step;
  return (minute + 60) % 60 || 60;
}

/** What a screen reader announces while the dial runs: each minute, and the last ten seconds. */
export function spokenRest({ left, setTime }: Pick<Countdown, 'left' | 'setTime'>, formatter: TimerFormatter): string {
  if (left <= 10 && setTime >= 10) {
    const seconds = spokenDuration(fromSeconds(10), formatter);
    return `${seconds} ${formatter.formatMessage({ id: 'countdown.aria.remaining' })}`;
  }
  if (setTime < 60) return '';
  const minutes = Math.max(1, Math.ceil(left / 60));
  return spokenDuration(left >= HOUR ? fromSeconds(HOUR) : { hours: 0, minutes, seconds: 0 }, formatter);
}
