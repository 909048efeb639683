import type { ValueOf } from '#common';
import type { FormatterOf } from '#i18n';
import type { timerMessages } from '#i18n/timer';
import type { PanelPlace } from '#webcommon';
import type { TimeZoneEntry } from './time-zones.ts';

export type TimerFormatter = FormatterOf<typeof timerMessages>;

export const AppMode = { Timer: 'Timer', Stopwatch: 'Stopwatch', Clock: 'Clock' } as const;
export type AppMode = ValueOf<typeof AppMode>;

/** What a Timer window keeps. The same record is the teacher's in the cloud. */
export interface TimerSettings extends PanelPlace {
  appMode: AppMode;
  theme: TimerTheme;
  /** From what a countdown runs, and to what it returns. */
  timerTime: TimerDuration;
  timerPresets: PresetTime[];
  /** Timer mode shows the analog dial, not the digits. */
  showTimerClockType: boolean;
  /** The digits of a countdown stand in a ring; clocks are round, not square. */
  isClockLayout: boolean;
  timerSound: FileOption;
  timerCelebration: FileOption;
  endPhrase: FileOption;
  showCentiseconds: boolean;
  stopwatchSound: FileOption;
  showAnalogClock: boolean;
  show24HrsClockFormat: boolean;
  showSecFormat: boolean;
  timeZone: TimeZoneEntry;
  /** Other hosts keep here what their window is doing. The desktop suite leaves both as they are. */
  editState: boolean;
  isPlayMode: boolean;
  /** Nothing reads these two; other hosts expect them. */
  sound: string;
  appSize: string;
}

/** At most 99:59:59. */
export interface TimerDuration {
  hours: number;
  minutes: number;
  seconds: number;
}

/** A `TimerDuration` under the names that stored presets have. */
export interface PresetTime {
  hrs: number;
  mins: number;
  secs: number;
}

/** A sound, celebration or phrase. Its name says what it is in the language in which it was chosen. */
export interface FileOption {
  fileName: string;
  displayName?: string;
}

export interface TimerTheme {
  id: string;
  name: string;
  themeType: string;
  bgColor: string;
  fontColor1: string;
  iconPlayBorderColor: string;
  /** A picture of the theme. */
  image: string;
}
