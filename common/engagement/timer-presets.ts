import { type AppSettings, dateOf } from './app-settings.ts';
import { isSame, textOf } from './dated-parts.ts';

export interface PresetTime {
  readonly hrs: number;
  readonly mins: number;
  readonly secs: number;
}

/**
 * A preset time with the date of its last change. `timerPresets` is sorted after each change, but here each preset
 * keeps its position, so that changes to different presets in two windows can be told apart.
 */
export interface DatedPreset extends PresetTime {
  readonly date: number;
}

/** Also works if the record was changed by a program without dates. */
export function presetsOf(settings: AppSettings): readonly DatedPreset[] {
  const known = Array.isArray(settings.presets) ? settings.presets.filter(isDated) : [];
  return presetsAfter(known, settings.timerPresets, dateOf(settings));
}

/** Replaces each preset that is gone with a new time. */
export function presetsAfter(before: readonly DatedPreset[], times: unknown, date: number): readonly DatedPreset[] {
  if (!Array.isArray(times)) return before;
  const added: PresetTime[] = times.filter((time) => typeof time === 'object' && time !== null).map(timeOf);
  const kept = before.map((preset) => {
    const position = added.findIndex((time) => isSame(time, timeOf(preset)));
    return position >= 0 && added.splice(position, 1) ? preset : undefined;
  });
  const places = kept.flatMap((preset) => preset ?? added.splice(0, 1).map((time) => ({ ...time, date })));
  return [...places, ...added.map((time) => ({ ...time, date }))];
}

/**
 * Takes the later preset at each position. If the dates are equal, the values decide, so that every computer makes the
 * same choice.
 */
export function mergedPresets(one: readonly DatedPreset[], other: readonly DatedPreset[]): readonly DatedPreset[] {
  const [longer, shorter] = one.length >= other.length ? [one, other] : [other, one];
  return longer.map((preset, place) => {
    const second = shorter[place];
    if (!second) return preset;
    const difference = preset.date - second.date;
    return difference > 0 || (difference === 0 && textOf(preset) >= textOf(second)) ? preset : second;
  });
}

/** Sorted from short to long, as in the app's list. */
export function timesOf(presets: readonly DatedPreset[]): readonly PresetTime[] {
  return presets.map(timeOf).sort((one, other) => secondsOf(one) - secondsOf(other));
}

const timeOf = ({ hrs, mins, secs }: PresetTime): PresetTime => ({ hrs, mins, secs });
const secondsOf = ({ hrs, mins, secs }: PresetTime) => hrs * 3600 + mins * 60 + secs;

function isDated(preset: unknown): preset is DatedPreset {
  return typeof preset === 'object' && preset !== null && Number.isFinite((preset as DatedPreset).date);
}
