import { withPlainDigits } from '#common';
import type { TimerDuration } from '../../settings/index.ts';
import { fromSeconds, toSeconds } from '../../time/index.ts';

export type TimeField = keyof TimerDuration;

export const timeFields: readonly TimeField[] = ['hours', 'minutes', 'seconds'];

const maxDuration: TimerDuration = { hours: 99, minutes: 59, seconds: 59 };

/** One step up or down. At its limit a field wraps around without changing the others. */
export function stepped(time: TimerDuration, field: TimeField, by: 1 | -1): TimerDuration {
  const count = maxDuration[field] + 1;
  return { ...time, [field]: (time[field] + by + count) % count };
}

/**
 * Applies a number that was typed into a field. What exceeds the field's maximum carries over to the next larger unit.
 */
export function withTyped(time: TimerDuration, field: TimeField, text: string): TimerDuration {
  const value = Number(withPlainDigits(text));
  if (text.trim() === '' || !Number.isInteger(value) || value < 0) return time;
  if (field === 'hours') return { ...time, hours: Math.min(value, maxDuration.hours) };
  // At the maximum hour, minutes can't carry over.
  const isLast = field === 'minutes' && time.hours === maxDuration.hours;
  return fromSeconds(toSeconds({ ...time, [field]: isLast ? Math.min(value, maxDuration.minutes) : value }));
}
