import type { Rule } from '../repair/index.ts';

/**
 * One setting of a micro-app. A table of settings defines the type of a record, its default values, the repair of
 * stored records, and the events for the usage statistics:
 *
 *     const clock = { showSeconds: setting(false, flag, 'Toggle Seconds') };
 *     type Clock = SettingsOf<typeof clock>;
 */
export interface Setting<Value> {
  /** The default value. */
  readonly defaultValue: Value;
  readonly rule: Rule<Value>;
  readonly told?: SettingTelemetry<Value>;
}

/** The event for a change. If it is only a name, the property with the new value has the same name. */
export type SettingTelemetry<Value> =
  | ([Value] extends [string | number | boolean] ? string : never)
  | { event: string; properties?: (value: Value) => TelemetryProperties };

export type TelemetryProperties = Readonly<Record<string, string | number | boolean | Date>>;

export type SettingTable<Settings> = { readonly [Key in keyof Settings]: Setting<Settings[Key]> };

export type SettingsOf<Table> = { [Key in keyof Table]: Table[Key] extends Setting<infer Value> ? Value : never };

/** `repair` returns the rule for stored values, given the default value. */
export function setting<Value>(
  defaultValue: Value,
  repair: (defaultValue: Value) => Rule<Value>,
  told?: SettingTelemetry<Value>,
): Setting<Value> {
  return { defaultValue, rule: repair(defaultValue), told };
}

export function defaultSettingsOf<Settings extends object>(table: SettingTable<Settings>): Settings {
  return structuredClone(mapped(table, ({ defaultValue }) => defaultValue)) as Settings;
}

export function settingRules<Settings extends object>(
  table: SettingTable<Settings>,
): { [Key in keyof Settings]: Rule<Settings[Key]> } {
  return mapped(table, ({ rule }) => rule) as { [Key in keyof Settings]: Rule<Settings[Key]> };
}

function mapped(table: object, part: (row: Setting<unknown>) => unknown): object {
  return Object.fromEntries(Object.entries(table).map(([key, row]) => [key, part(row)]));
}
