import type { TimerDuration } from '../../settings/index.ts';
import { fromSeconds, toSeconds } from '../../time/index.ts';

export type TimeField = keyof TimerDuration;

export const timeFields: readonly TimeField[] = ['hours', 'minutes', 'seconds'];

const largest: TimerDuration = { hours: 99, minutes: 59, seconds: 59 };

/** One step up or down; beyond the end a field begins again, and its neighbours stay. */
export function stepped(time: TimerDuration, field: TimeField, by: 1 | -1): TimerDuration {
  const count = largest[field] + 1;
  return { ...time, [field]: (time[field] + by + count) % count };
}

/** A number typed into a field. More than the field holds goes on into the next one. */
export function withTyped(time: TimerDuration, field: TimeField, text: string): TimerDuration {
  const value = Number(text);
  if (text.trim() === '' || !Number.isInteger(value) || value < 0) return time;
  if (field === 'hours') return { ...time, hours: Math.min(value, largest.hours) };
  // There is no next one for the minutes of the last hour.
  const isLast = field === 'minutes' && time.hours === largest.hours;
  return fromSeconds(toSeconds({ ...time, [field]: isLast ? Math.min(value, largest.minutes) : value }));
}
