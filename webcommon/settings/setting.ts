import type { Rule } from '../repair/index.ts';

/**
 * One setting of a micro-app. The type of a record, the values of a new one, the repair of a stored one and what the
 * usage statistics hear all follow from a table of settings:
 *
 *     const clock = { showSeconds: setting(false, flag, 'Toggle Seconds') };
 *     type Clock = SettingsOf<typeof clock>;
 */
export interface Setting<Value> {
  /** In a new record. */
  readonly usual: Value;
  readonly rule: Rule<Value>;
  readonly told?: Told<Value>;
}

/** The event of a change. A name alone is also that of the property with the new value, if that can be told as it is. */
export type Told<Value> =
  | ([Value] extends [string | number | boolean] ? string : never)
  | { event: string; properties?: (value: Value) => ToldProperties };

export type ToldProperties = Readonly<Record<string, string | number | boolean | Date>>;

export type SettingTable<Settings> = { readonly [Key in keyof Settings]: Setting<Settings[Key]> };

export type SettingsOf<Table> = { [Key in keyof Table]: Table[Key] extends Setting<infer Value> ? Value : never };

/** `repair` makes the rule for a stored value out of the usual one. */
export function setting<Value>(
  usual: Value,
  repair: (usual: Value) => Rule<Value>,
  told?: Told<Value>,
): Setting<Value> {
  return { usual, rule: repair(usual), told };
}

export function usualSettings<Settings extends object>(table: SettingTable<Settings>): Settings {
  return structuredClone(mapped(table, ({ usual }) => usual)) as Settings;
}

export function settingRules<Settings extends object>(
  table: SettingTable<Settings>,
): { [Key in keyof Settings]: Rule<Settings[Key]> } {
  return mapped(table, ({ rule }) => rule) as { [Key in keyof Settings]: Rule<Settings[Key]> };
}

function mapped(table: object, part: (row: Setting<unknown>) => unknown): object {
  return Object.fromEntries(Object.entries(table).map(([key, row]) => [key, part(row)]));
}
