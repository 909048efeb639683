import { flag, oneOf, type PanelPlace, type SettingsOf, setting, text, usualSettings } from '#webcommon';
import { effect } from './options.ts';
import { defaultPresets, duration, presetTimes, storedTheme, timeZone } from './rules.ts';
import { AppMode, type TimerFormatter } from './setting-values.ts';
import { getTimerThemes } from './themes.ts';
import { getOwnTimeZone } from './time-zones.ts';

/** What a Timer window keeps, with the usual values in the language of the page. */
export const timerSettings = (formatter: TimerFormatter) => ({
  appMode: setting<AppMode>(AppMode.Timer, (usual) => oneOf(Object.values(AppMode), usual), 'Mode Selected'),
  theme: setting(getTimerThemes(formatter)[0]!, () => storedTheme, {
    event: 'Theme Selected',
    properties: ({ name }) => ({ 'Theme Selected': name }),
  }),
  /** From what a countdown runs, and to what it returns. */
  timerTime: setting({ hours: 0, minutes: 5, seconds: 0 }, duration),
  timerPresets: setting([...defaultPresets], () => presetTimes),
  /** Timer mode shows the analog dial, not the digits. */
  showTimerClockType: setting(false, flag, { event: 'Toggle Analog' }),
  /** The digits of a countdown stand in a ring; clocks are round, not square. */
  isClockLayout: setting(true, flag),
  timerSound: effect('timerSound', formatter, 'Sound Selected'),
  timerCelebration: effect('timerCelebration', formatter, 'Celebration Selected'),
  endPhrase: effect('endPhrase', formatter, 'Endphrase Selected'),
  showCentiseconds: setting(true, flag, 'Toggle Centiseconds'),
  // The countdown has a sound too.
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
  /** Other hosts keep here what their window is doing. The desktop suite leaves both as they are. */
  editState: setting(false, flag),
  isPlayMode: setting(true, flag),
  /** Nothing reads these two; other hosts expect them. */
  sound: setting('/audios/s1.mp3', text),
  appSize: setting('3', text),
});

/** The same record is the teacher's in the cloud. */
export type TimerSettings = SettingsOf<ReturnType<typeof timerSettings>> & PanelPlace;

/** The settings of a teacher who has none. */
export function getDefaultTimerSettings(formatter: TimerFormatter): TimerSettings {
  return usualSettings(timerSettings(formatter));
}
