import { AppTelemetry, type Telemetry } from '#webcommon';

/** Names of events and properties in the usage statistics. Settings define their own. */
const properties = {
  editedPreset: 'Edit Preset Time',
  preset: 'New Preset Time',
} as const;

const events = {
  openApplication: 'Open Application',
  playModeStarted: 'Play Mode Started',
  playModePaused: 'Play Mode Paused',
  playModeReset: 'Play Mode Reset',
  editPreset: 'Edit Preset Time',
  switchToPreset: 'Switch to Preset Time',
  additionalTimer: 'Additional Timer Open',
  closeApplication: 'Timer Closed',
  closeAdditional: 'Close Additional Timer',
  installPwa: 'Install PWA',
} as const;

export type TimerTelemetry = ReturnType<typeof timerTelemetry>;

export function timerTelemetry(telemetry: Telemetry) {
  return new AppTelemetry(telemetry, { events, properties });
}
