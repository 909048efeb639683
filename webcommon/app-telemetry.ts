import type { Telemetry } from './host/index.ts';
import type { Setting, SettingTable, TelemetryProperties } from './settings/index.ts';

/** An app's names for events and their properties in the usage statistics. */
interface Names<Event extends string, Property extends string> {
  readonly events: Readonly<Record<Event, string>>;
  readonly properties: Readonly<Record<Property, string>>;
}

/** Reports to the usage statistics what the teacher does in a micro-app. */
export class AppTelemetry<Event extends string, Property extends string> {
  readonly #telemetry: Telemetry;
  readonly #names: Names<Event, Property>;

  constructor(telemetry: Telemetry, names: Names<Event, Property>) {
    this.#telemetry = telemetry;
    this.#names = names;
  }

  send(event: Event, values: Partial<Record<Property, TelemetryProperties[string]>> = {}): void {
    const { events, properties } = this.#names;
    const named = Object.entries(values).map(([name, value]) => [properties[name as Property], value]);
    this.#track(events[event], Object.fromEntries(named));
  }

  /** Reports changed settings, as far as they have an event. */
  sendChanges<Settings extends object>(settings: Partial<SettingTable<Settings>>, changes: Partial<Settings>): void {
    // The value's type matches its row, which the compiler can't know here.
    for (const [key, value] of Object.entries(changes as Record<string, string>)) {
      const { told } = (settings[key as keyof Settings] ?? {}) as Partial<Setting<string>>;
      if (typeof told === 'string') this.#track(told, { [told]: value });
      else if (told) this.#track(told.event, told.properties?.(value));
    }
  }

  #track(event: string, properties: TelemetryProperties = {}): void {
    const written = Object.entries(properties).map(([name, value]) => [name, asWritten(value)]);
    this.#telemetry.track(event, Object.fromEntries(written));
  }
}

/** Writes "True" for a boolean and "05-Mar-2031" for a date. */
function asWritten(value: string | number | boolean | Date): string | number {
  if (typeof value === 'boolean') return value ? 'True' : 'False';
  if (!(value instanceof Date)) return value;
  const [month, day, year] = value
    .toLocaleDateString('en-US', { day: '2-digit', month: 'short', year: 'numeric' })
    .split(/,? /);
  return [day, month, year].join('-');
}
