import {
  anyText,
  flag,
  integer,
  isRecord,
  list,
  oneOf,
  optional,
  panelPlace,
  type Repaired,
  type Rule,
  record,
  repairBy,
  satisfying,
  text,
} from '#webcommon';
import { fromSeconds, toSeconds } from '../time/index.ts';
import { defaultPresets, getDefaultTimerSettings } from './default-settings.ts';
import { type OptionSetting, optionNames } from './options.ts';
import { storedThemes } from './themes.ts';
import { type TimeZoneEntry, timeZoneValues } from './time-zones.ts';
import {
  AppMode,
  type FileOption,
  type PresetTime,
  type TimerDuration,
  type TimerFormatter,
  type TimerSettings,
  type TimerTheme,
} from './timer-settings.ts';

/** Makes a stored record usable: what is wrong in it gets the value of a new record. */
export function validateData(stored: unknown, formatter: TimerFormatter): Repaired<TimerSettings> {
  const defaults = getDefaultTimerSettings(formatter);
  // Nobody knows what this is, so whoever keeps it isn't asked to replace it.
  if (!isRecord(stored)) return { data: defaults, status: 'unchanged' };
  const option = (setting: OptionSetting) => fileOption(Object.keys(optionNames[setting]), defaults[setting]);
  return repairBy(
    record<TimerSettings>(
      {
        theme,
        sound: text(defaults.sound),
        endPhrase: option('endPhrase'),
        appMode: oneOf(Object.values(AppMode), defaults.appMode),
        appSize: text(defaults.appSize),
        timerPresets,
        timerTime: duration(defaults.timerTime),
        timerSound: option('timerSound'),
        showAnalogClock: flag(defaults.showAnalogClock),
        timerCelebration: option('timerCelebration'),
        stopwatchSound: option('stopwatchSound'),
        showCentiseconds: flag(defaults.showCentiseconds),
        show24HrsClockFormat: flag(defaults.show24HrsClockFormat),
        showTimerClockType: flag(defaults.showTimerClockType),
        timeZone: timeZone(defaults.timeZone),
        showSecFormat: flag(defaults.showSecFormat),
        isClockLayout: flag(defaults.isClockLayout),
        editState: flag(defaults.editState),
        isPlayMode: flag(defaults.isPlayMode),
        ...panelPlace,
      },
      defaults,
    ),
    stored,
  );
}

const fileOption = (fileNames: readonly string[], none: FileOption): Rule<FileOption> =>
  record<FileOption>(
    { fileName: oneOf(fileNames, none.fileName), displayName: optional(text(none.displayName!)) },
    none,
  );

const theme: Rule<TimerTheme> = satisfying(
  (value) => storedThemes.some((stored) => isSameRecord(stored, value)),
  (wrong) => storedThemes.find(({ id }) => isRecord(wrong) && wrong.id === id) ?? storedThemes[0]!,
);

function isSameRecord(one: object, other: unknown): boolean {
  const fields = Object.entries(one);
  return (
    isRecord(other) &&
    Object.keys(other).length === fields.length &&
    fields.every(([key, value]) => other[key] === value)
  );
}

/** Four of them: more are cut off, and missing ones filled up from the end of the usual ones. */
const timerPresets: Rule<PresetTime[]> = (value, place) => {
  const stored = Array.isArray(value) ? value.slice(0, defaultPresets.length) : [];
  if (!Array.isArray(value) || value.length !== defaultPresets.length) place.report();
  const preset = (position: number) => {
    const usual = defaultPresets[position]!;
    const rules = {
      hrs: integer(0, 99, usual.hrs),
      mins: integer(0, 59, usual.mins),
      secs: integer(0, 59, usual.secs),
    };
    return record<PresetTime>(rules, { ...usual });
  };
  return list(preset, [])([...stored, ...structuredClone(defaultPresets.slice(stored.length))], place);
};

/** A set time may have been stored with 60 seconds. They are the next minute. */
function duration(usual: TimerDuration): Rule<TimerDuration> {
  const rule = record<TimerDuration>(
    {
      hours: integer(0, 99, usual.hours),
      minutes: integer(0, 59, usual.minutes),
      seconds: integer(0, 60, usual.seconds),
    },
    usual,
  );
  return (value, place) => {
    const time = rule(value, place);
    if (time.seconds < 60) return time;
    place.at('seconds').report();
    return { ...time, ...fromSeconds(toSeconds(time)) };
  };
}

/** Empty texts are right here: they mean the computer's own time. */
const timeZone = (usual: TimeZoneEntry): Rule<TimeZoneEntry> =>
  record<TimeZoneEntry>(
    {
      value: oneOf(['', ...timeZoneValues], usual.value),
      label: optional(anyText(usual.label ?? '')),
      zone: optional(anyText(usual.zone ?? '')),
      countryCode: optional(anyText(usual.countryCode ?? '')),
      DST: optional(oneOf(['Yes', 'No'] as const, usual.DST ?? 'No')),
    },
    usual,
  );
