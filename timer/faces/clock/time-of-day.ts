import type { TimerDuration } from '../../settings/index.ts';

const formats = new Map<string | undefined, Intl.DateTimeFormat>();

/** Time of day in a time zone, by default the computer's own. Hours are 0 to 23. */
export function timeOfDay(now: number, zone: string | undefined): TimerDuration {
  let format = formats.get(zone);
  if (!format) {
    format = new Intl.DateTimeFormat('en-GB', { timeZone: zone, timeStyle: 'medium', hourCycle: 'h23' });
    formats.set(zone, format);
  }
  const [hours, minutes, seconds] = format.format(now).split(':').map(Number) as [number, number, number];
  return { hours, minutes, seconds };
}
