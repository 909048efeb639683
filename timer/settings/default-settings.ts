import { getOptions, type OptionSetting } from './options.ts';
import { getTimerThemes } from './themes.ts';
import { getOwnTimeZone } from './time-zones.ts';
import {
  AppMode,
  type PresetTime,
  type TimerDuration,
  type TimerFormatter,
  type TimerSettings,
} from './timer-settings.ts';

export const DEFAULT_TIME: TimerDuration = { hours: 0, minutes: 5, seconds: 0 };

export const defaultPresets: readonly PresetTime[] = [
  { hrs: 0, mins: 0, secs: 30 },
  { hrs: 0, mins: 1, secs: 0 },
  { hrs: 0, mins: 5, secs: 0 },
  { hrs: 0, mins: 10, secs: 0 },
];

/** The settings of a teacher who has none. */
export function getDefaultTimerSettings(formatter: TimerFormatter): TimerSettings {
  const none = (setting: OptionSetting) => getOptions(setting, formatter)[0];
  return {
    theme: getTimerThemes(formatter)[0]!,
    sound: '/audios/s1.mp3',
    endPhrase: none('endPhrase'),
    appMode: AppMode.Timer,
    appSize: '3',
    timerPresets: structuredClone([...defaultPresets]),
    timerTime: { ...DEFAULT_TIME },
    timerSound: none('timerSound'),
    showAnalogClock: false,
    timerCelebration: none('timerCelebration'),
    stopwatchSound: none('stopwatchSound'),
    showCentiseconds: true,
    show24HrsClockFormat: false,
    showTimerClockType: false,
    timeZone: getOwnTimeZone(formatter),
    showSecFormat: false,
    isClockLayout: true,
    editState: false,
    isPlayMode: true,
  };
}
