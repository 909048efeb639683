import type { TimerDuration } from '../../settings/index.ts';

const formats = new Map<string | undefined, Intl.DateTimeFormat>();

/** Hours from 0 to 23. Without a zone it is the computer's own time. */
export function timeOfDay(now: number, zone: string | undefined): TimerDuration {
  let format = formats.get(zone);
  if (!format) {
    format = new Intl.DateTimeFormat('en-GB', { timeZone: zone, timeStyle: 'medium', hourCycle: 'h23' });
    formats.set(zone, format);
  }
  const [hours, minutes, seconds] = format.format(now).split(':').map(Number) as [number, number, number];
  return { hours, minutes, seconds };
}
