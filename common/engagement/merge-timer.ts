import { type AppSettings, dateOf, dateOfChange, newerOf } from './app-settings.ts';
import { type DatedParts, datedParts, datesAfter, isSame, latestParts } from './dated-parts.ts';
import { mergedPresets, type PresetTime, presetsAfter, presetsOf, timesOf } from './timer-presets.ts';

/** The fields for what the Timer shows. They change as one part, so that a merge never mixes two states. */
const FACE = ['appMode', 'timerTime', 'showTimerClockType', 'isClockLayout', 'showAnalogClock'];

/** Merges two states of the Timer's settings. Each field has the date of its last change, and so has each preset. */
export function mergedTimer(stored: AppSettings | undefined, incoming: AppSettings): AppSettings {
  if (!stored) return incoming;
  const { parts, dates } = latestParts(partsOf(stored), partsOf(incoming));
  const { face, ...fields } = parts;
  const presets = mergedPresets(presetsOf(stored), presetsOf(incoming));
  return {
    ...newerOf(stored, incoming),
    ...fields,
    ...(face as object),
    ...(presets.length > 0 && { timerPresets: timesOf(presets), presets }),
    dates,
  };
}

/**
 * Returns a window's settings after a change, with dates for what has changed in them. Without a real change the date
 * must stay: a record that is newer than all its parts would make every part as new as itself.
 */
export function changedTimer(before: AppSettings, after: AppSettings, now: number): AppSettings {
  const [old, { parts }] = [partsOf(before), partsOf(after)];
  if (isSame(old.parts, parts)) return after;
  const date = dateOfChange(before._updatedTime, now);
  return {
    ...after,
    dates: datesAfter(old, parts, date),
    presets: presetsAfter(presetsOf(before), after.timerPresets as PresetTime[] | undefined, date),
    _updatedTime: date,
  };
}

/**
 * Returns a teacher's settings for a window that keeps showing what it shows. She hasn't chosen that, so it is older
 * than any choice of hers.
 */
export function withShownFace<Settings extends object>(settings: Settings, shown: Settings): Settings {
  const { face, ...dates } = partsOf(settings as AppSettings).dates;
  return {
    ...settings,
    ...Object.fromEntries(FACE.map((name) => [name, (shown as AppSettings)[name]])),
    dates: { ...dates, face: -1 },
    _updatedTime: Math.max(0, ...Object.values(dates)),
  };
}

/** Leaves out who wrote the record and when, because those aren't settings. */
function partsOf(settings: AppSettings): DatedParts {
  const { dates, presets, ...fields } = settings;
  const others = Object.entries(fields).filter(([name]) => !name.startsWith('_') && !FACE.includes(name));
  const face = FACE.filter((name) => name in fields).map((name) => [name, fields[name]]);
  const parts = { ...Object.fromEntries(others), ...(face.length > 0 && { face: Object.fromEntries(face) }) };
  return datedParts(parts, dates, dateOf(settings));
}
