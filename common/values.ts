/** The values of a record of constants: the type that stands beside each set of names. */
export type ValueOf<Names> = Names[keyof Names];

/** A value with names, and no list. */
export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
