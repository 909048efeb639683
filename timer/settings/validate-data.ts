import { defaultSettingsOf, isRecord, panelPlace, type Repaired, record, repairBy, settingRules } from '#webcommon';
import type { TimerFormatter } from './setting-values.ts';
import { type TimerSettings, timerSettings } from './timer-settings.ts';

/** Repairs a stored record: wrong values are replaced by default ones. */
export function validateData(stored: unknown, formatter: TimerFormatter): Repaired<TimerSettings> {
  const settings = timerSettings(formatter);
  const defaults: TimerSettings = defaultSettingsOf(settings);
  // Unknown data isn't reported as repaired, so that the caller doesn't overwrite it.
  if (!isRecord(stored)) return { data: defaults, status: 'unchanged' };
  return repairBy(record<TimerSettings>({ ...settingRules(settings), ...panelPlace }, defaults), stored);
}
