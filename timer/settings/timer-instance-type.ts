import { AppMode } from './setting-values.ts';
import type { TimerSettings } from './timer-settings.ts';

/** The name of the current face for the usage statistics and the panel's voice assistant. */
export function getTimerInstanceType({
  appMode,
  showTimerClockType,
  showAnalogClock,
}: Pick<TimerSettings, 'appMode' | 'showTimerClockType' | 'showAnalogClock'>): string {
  if (appMode === AppMode.Stopwatch) return 'Stopwatch';
  const isAnalog = appMode === AppMode.Timer ? showTimerClockType : showAnalogClock;
  return `${appMode}_${isAnalog ? 'Analog' : 'Digital'}`;
}
