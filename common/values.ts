/** The union of the values in a record of constants. Used for the type beside each such record. */
export type ValueOf<Names> = Names[keyof Names];

/** Whether a value is an object, but not an array. */
export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
