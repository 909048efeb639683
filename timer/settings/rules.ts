import { anyText, integer, isRecord, list, oneOf, optional, type Rule, record, satisfying } from '#webcommon';
import { fromSeconds, toSeconds } from '../time/index.ts';
import type { PresetTime, TimerDuration, TimerTheme } from './setting-values.ts';
import { storedThemes } from './themes.ts';
import { type TimeZoneEntry, timeZoneValues } from './time-zones.ts';

export const defaultPresets: readonly PresetTime[] = [
  { hrs: 0, mins: 0, secs: 30 },
  { hrs: 0, mins: 1, secs: 0 },
  { hrs: 0, mins: 5, secs: 0 },
  { hrs: 0, mins: 10, secs: 0 },
];

export const storedTheme: Rule<TimerTheme> = satisfying(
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

/**
 * There are always four presets: extra ones are cut off, and missing ones are added from the end of the default ones.
 */
export const presetTimes: Rule<PresetTime[]> = (value, place) => {
  const stored = Array.isArray(value) ? value.slice(0, defaultPresets.length) : [];
  if (!Array.isArray(value) || value.length !== defaultPresets.length) place.report();
  const preset = (position: number) => {
    const defaultValue = defaultPresets[position]!;
    const rules = {
      hrs: integer(0, 99, defaultValue.hrs),
      mins: integer(0, 59, defaultValue.mins),
      secs: integer(0, 59, defaultValue.secs),
    };
    return record<PresetTime>(rules, { ...defaultValue });
  };
  return list(preset, [])([...stored, ...structuredClone(defaultPresets.slice(stored.length))], place);
};

/** A set time may have been stored with 60 seconds, which become a minute. */
export function duration(defaultValue: TimerDuration): Rule<TimerDuration> {
  const rule = record<TimerDuration>(
    {
      hours: integer(0, 99, defaultValue.hours),
      minutes: integer(0, 59, defaultValue.minutes),
      seconds: integer(0, 60, defaultValue.seconds),
    },
    defaultValue,
  );
  return (value, place) => {
    const time = rule(value, place);
    if (time.seconds < 60) return time;
    place.at('seconds').report();
    return { ...time, ...fromSeconds(toSeconds(time)) };
  };
}

/** Empty texts are valid here. They mean the computer's own time. */
export const timeZone = (defaultValue: TimeZoneEntry): Rule<TimeZoneEntry> =>
  record<TimeZoneEntry>(
    {
      value: oneOf(['', ...timeZoneValues], defaultValue.value),
      label: optional(anyText(defaultValue.label ?? '')),
      zone: optional(anyText(defaultValue.zone ?? '')),
      countryCode: optional(anyText(defaultValue.countryCode ?? '')),
      DST: optional(oneOf(['Yes', 'No'] as const, defaultValue.DST ?? 'No')),
    },
    defaultValue,
  );
