/** A result with its limit. Without a limit it is only for information. */
export interface Measure {
  what: string;
  value: number;
  /** The unit of the value, for example "times a bare echo". */
  unit: string;
  digits?: number;
  atMost?: number;
  atLeast?: number;
}

/** Takes each measure as soon as it is known. */
export type Report = (measure: Measure) => void;

export function lineOf({ what, value, unit, digits = 2, atMost, atLeast }: Measure): string {
  const result = `${what}: ${value.toFixed(digits)} ${unit}`;
  if (atMost === undefined && atLeast === undefined) return result;
  const aim = atMost === undefined ? `at least ${atLeast}` : `at most ${atMost}`;
  // A value that is no number misses its aim too.
  const isMet = atMost === undefined ? value >= atLeast! : value <= atMost;
  return `${result} (aim: ${aim})${isMet ? '' : ' MISSED'}`;
}
