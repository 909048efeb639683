import type { Telemetry } from '#webcommon';

/** What the usage statistics call the properties of an event. */
const properties = {
  mode: 'Mode Selected',
  celebration: 'Celebration Selected',
  sound: 'Sound Selected',
  endPhrase: 'Endphrase Selected',
  centiseconds: 'Toggle Centiseconds',
  seconds: 'Toggle Seconds',
  twentyFourHours: 'Toggle 24hr',
  theme: 'Theme Selected',
  timeZone: 'Timezone Selected',
  editedPreset: 'Edit Preset Time',
  preset: 'New Preset Time',
} as const;

const events = {
  openApplication: 'Open Application',
  modeSelected: 'Mode Selected',
  toggleAnalog: 'Toggle Analog',
  celebrationSelected: 'Celebration Selected',
  soundSelected: 'Sound Selected',
  endPhraseSelected: 'Endphrase Selected',
  toggleCentiseconds: 'Toggle Centiseconds',
  toggleSecondsHand: 'Toggle Seconds Hand',
  toggle24Hours: 'Toggle 24hr',
  themeSelected: 'Theme Selected',
  timeZoneSelected: 'Timezone Selected',
  playModeStarted: 'Play Mode Started',
  playModePaused: 'Play Mode Paused',
  playModeReset: 'Play Mode Reset',
  editPreset: 'Edit Preset Time',
  switchToPreset: 'Switch to Preset Time',
  additionalTimer: 'Additional Timer Open',
} as const;

export type TimerEvent = keyof typeof events;
type Properties = { [Name in keyof typeof properties]?: string | boolean };

export class TimerTelemetry {
  readonly #telemetry: Telemetry;

  constructor(telemetry: Telemetry) {
    this.#telemetry = telemetry;
  }

  send(event: TimerEvent, values: Properties = {}): void {
    const named = Object.entries(values).map(([name, value]) => [properties[name as keyof Properties], written(value)]);
    this.#telemetry.track(events[event], Object.fromEntries(named));
  }
}

function written(value: string | boolean): string {
  if (typeof value === 'string') return value;
  return value ? 'True' : 'False';
}
