import { isRecord, panelPlace, type Repaired, record, repairBy, settingRules, usualSettings } from '#webcommon';
import type { TimerFormatter } from './setting-values.ts';
import { type TimerSettings, timerSettings } from './timer-settings.ts';

/** Makes a stored record usable: what is wrong in it gets the value of a new record. */
export function validateData(stored: unknown, formatter: TimerFormatter): Repaired<TimerSettings> {
  const settings = timerSettings(formatter);
  const defaults: TimerSettings = usualSettings(settings);
  // Nobody knows what this is, so whoever keeps it isn't asked to replace it.
  if (!isRecord(stored)) return { data: defaults, status: 'unchanged' };
  return repairBy(record<TimerSettings>({ ...settingRules(settings), ...panelPlace }, defaults), stored);
}
