import type { TimerDuration, TimerFormatter } from '../settings/index.ts';

/** "1 Hour 5 Minutes". Returns an empty text for zero. */
export function spokenDuration(
  { hours, minutes, seconds, centiseconds = 0 }: TimerDuration & { centiseconds?: number },
  formatter: TimerFormatter,
): string {
  return [
    spokenPart(hours, 'hour', formatter),
    spokenPart(minutes, 'minute', formatter),
    spokenPart(seconds, 'second', formatter),
    spokenPart(centiseconds, 'centisecond', formatter),
  ]
    .filter(Boolean)
    .join(' ');
}

function spokenPart(
  value: number,
  unit: 'hour' | 'minute' | 'second' | 'centisecond',
  { formatMessage }: TimerFormatter,
): string {
  return value === 0 ? '' : `${value} ${formatMessage({ id: `aria.${unit}` }, { [unit]: value })}`;
}

const units = { hours: 'hour', minutes: 'minute', seconds: 'second' } as const;

/** Value of a time field for screen readers: "5 Minutes". */
export function spokenTimerValue(field: keyof TimerDuration, value: number, { formatMessage }: TimerFormatter): string {
  const unit = units[field];
  return `${value} ${formatMessage({ id: `aria.${unit}` }, { [unit]: value })}`;
}

/** Label of a time field: "5 Minutes Edit minutes". */
export function spokenTimerField(field: keyof TimerDuration, value: number, formatter: TimerFormatter): string {
  return `${spokenTimerValue(field, value, formatter)} ${formatter.formatMessage({ id: `aria.timerInput.${field}` })}`;
}

/** "Clock. Two Zero Five P. M", or "Clock. Fourteen Zero Five" with 24 hours. */
export function spokenClockTime(
  { hours, minutes }: Pick<TimerDuration, 'hours' | 'minutes'>,
  is24Hours: boolean,
  { formatMessage, formatAnyMessage }: TimerFormatter,
): string {
  const word = (number: number) => formatAnyMessage({ id: `${number}` });
  const half = formatMessage({ id: hours >= 12 ? 'aria.postMeridiem' : 'aria.anteMeridiem' });
  return [
    `${formatMessage({ id: 'aria.appmode.clock' })}.`,
    word(is24Hours ? hours : hours % 12 || 12),
    minutes > 0 && minutes < 10 && word(0),
    minutes > 0 && word(minutes),
    !is24Hours && half,
  ]
    .filter(Boolean)
    .join(' ');
}
