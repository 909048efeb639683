import { defaultSettingsOf, flag, oneOf, type PanelPlace, type SettingsOf, setting, text } from '#webcommon';
import { effect } from './options.ts';
import { defaultPresets, duration, presetTimes, storedTheme, timeZone } from './rules.ts';
import { AppMode, type TimerFormatter } from './setting-values.ts';
import { getTimerThemes } from './themes.ts';
import { getOwnTimeZone } from './time-zones.ts';

/**
 * The settings of a Timer window. Default names are in the language of the page. Settings that decide what a
 * window shows are also listed as `FACE` in `common/engagement/merge-timer.ts`, which merges them as one.
 */
export const timerSettings = (formatter: TimerFormatter) => ({
  appMode: setting<AppMode>(
    AppMode.Timer,
    (defaultValue) => oneOf(Object.values(AppMode), defaultValue),
    'Mode Selected',
  ),
  theme: setting(getTimerThemes(formatter)[0]!, () => storedTheme, {
    event: 'Theme Selected',
    properties: ({ name }) => ({ 'Theme Selected': name }),
  }),
  /** The time that a countdown starts from and returns to. */
  timerTime: setting({ hours: 0, minutes: 5, seconds: 0 }, duration),
  timerPresets: setting([...defaultPresets], () => presetTimes),
  /** Shows a dial instead of digits for the countdown. */
  showTimerClockType: setting(false, flag, { event: 'Toggle Analog' }),
  /** Shows a ring around the digits of a countdown, and makes clocks round instead of square. */
  isClockLayout: setting(true, flag),
  timerSound: effect('timerSound', formatter, 'Sound Selected'),
  timerCelebration: effect('timerCelebration', formatter, 'Celebration Selected'),
  endPhrase: effect('endPhrase', formatter, 'Endphrase Selected'),
  showCentiseconds: setting(true, flag, 'Toggle Centiseconds'),
  // The mode tells this event from the countdown's.
  stopwatchSound: effect('stopwatchSound', formatter, 'Sound Selected', { 'Mode Selected': AppMode.Stopwatch }),
  showAnalogClock: setting(false, flag, { event: 'Toggle Analog' }),
  show24HrsClockFormat: setting(false, flag, 'Toggle 24hr'),
  showSecFormat: setting(false, flag, {
    event: 'Toggle Seconds Hand',
    properties: (isOn) => ({ 'Toggle Seconds': isOn }),
  }),
  timeZone: setting(getOwnTimeZone(formatter), timeZone, {
    event: 'Timezone Selected',
    properties: ({ value }) => ({ 'Timezone Selected': value }),
  }),
  /** Other hosts store the state of their window here. The desktop suite doesn't change these two. */
  editState: setting(false, flag),
  isPlayMode: setting(true, flag),
  /** Unused here, but other hosts expect them. */
  sound: setting('/audios/s1.mp3', text),
  appSize: setting('3', text),
});

/** The cloud stores the same record for the teacher. */
export type TimerSettings = SettingsOf<ReturnType<typeof timerSettings>> & PanelPlace;

/** Settings for a new teacher. */
export function getDefaultTimerSettings(formatter: TimerFormatter): TimerSettings {
  return defaultSettingsOf(timerSettings(formatter));
}
