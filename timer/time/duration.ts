import type { PresetTime, TimerDuration } from '../settings/index.ts';

/** 99:59:59 in seconds. */
export const LONGEST = 359_999;

export const HOUR = 3600;

export function toSeconds({ hours, minutes, seconds }: TimerDuration): number {
  return hours * HOUR + minutes * 60 + seconds;
}

/** Limits the time to the maximum that can be shown. */
export function fromSeconds(value: number): TimerDuration {
  const total = Math.min(Math.abs(value) || 0, LONGEST);
  return {
    hours: Math.floor(total / HOUR),
    minutes: Math.floor((total % HOUR) / 60),
    seconds: Math.floor(total % 60),
  };
}

export function presetToDuration({ hrs, mins, secs }: PresetTime): TimerDuration {
  return { hours: hrs, minutes: mins, seconds: secs };
}

export function durationToPreset({ hours, minutes, seconds }: TimerDuration): PresetTime {
  return { hrs: hours, mins: minutes, secs: seconds };
}

/** "00:05:00" */
export function formatPresetTimes({ hrs, mins, secs }: PresetTime): string {
  return [hrs, mins, secs].map(formatTime).join(':');
}

/** Pads a number to two digits. */
export function formatTime(value: number): string {
  return `${value}`.padStart(2, '0');
}
