import type { ValueOf } from '#common';
import type { FormatterOf } from '#i18n';
import type { timerMessages } from '#i18n/timer';

export type TimerFormatter = FormatterOf<typeof timerMessages>;

export const AppMode = { Timer: 'Timer', Stopwatch: 'Stopwatch', Clock: 'Clock' } as const;
export type AppMode = ValueOf<typeof AppMode>;

/** At most 99:59:59. */
export interface TimerDuration {
  hours: number;
  minutes: number;
  seconds: number;
}

/** Like `TimerDuration`, with the names that stored presets use. */
export interface PresetTime {
  hrs: number;
  mins: number;
  secs: number;
}

export interface TimerTheme {
  id: string;
  name: string;
  themeType: string;
  bgColor: string;
  fontColor1: string;
  iconPlayBorderColor: string;
  /** Path of the theme's picture. */
  image: string;
}
