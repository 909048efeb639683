/** The parts of a record, and when each was last changed. */
export interface DatedParts {
  readonly parts: Readonly<Record<string, unknown>>;
  readonly dates: Dates;
}

export type Dates = Readonly<Record<string, number>>;

/**
 * `changed`: when the record was last changed. If that is later than the dates of all its parts, a program without
 * dates has changed it, and all parts get the record's date.
 */
export function datedParts(parts: DatedParts['parts'], stored: unknown, changed: number): DatedParts {
  const known = datesIn(stored);
  const isKnown = Math.max(0, ...Object.values(known)) >= changed;
  const dates = Object.keys(parts).map((part) => [part, isKnown ? (known[part] ?? 0) : changed]);
  return { parts, dates: Object.fromEntries(dates) };
}

/** Returns the dates after the parts have changed to these. */
export function datesAfter(before: DatedParts, parts: DatedParts['parts'], date: number): Dates {
  const changed = Object.keys(parts).filter((part) => !isSame(before.parts[part], parts[part]));
  return { ...before.dates, ...Object.fromEntries(changed.map((part) => [part, date])) };
}

/** Takes each part from the record where it was changed last. */
export function latestParts(one: DatedParts, other: DatedParts): DatedParts {
  const names = [...new Set([...Object.keys(one.parts), ...Object.keys(other.parts)])];
  const latest = names.map((part) => [part, isLater(one, other, part) ? one : other] as const);
  return {
    parts: Object.fromEntries(latest.map(([part, { parts }]) => [part, parts[part]])),
    dates: Object.fromEntries(latest.map(([part, { dates }]) => [part, dates[part] ?? 0])),
  };
}

/** If the dates are equal, the values decide, so that every computer makes the same choice. */
export function isLater(one: DatedParts, other: DatedParts, part: string): boolean {
  const difference = (one.dates[part] ?? 0) - (other.dates[part] ?? 0);
  return difference === 0 ? textOf(one.parts[part]) >= textOf(other.parts[part]) : difference > 0;
}

/** Ignores invalid dates, because other programs write to the same record. */
export function datesIn(stored: unknown): Dates {
  if (typeof stored !== 'object' || stored === null) return {};
  return Object.fromEntries(Object.entries(stored).filter(([, date]) => Number.isFinite(date)));
}

export function isSame(one: unknown, other: unknown): boolean {
  return textOf(one) === textOf(other);
}

export function textOf(value: unknown): string {
  return JSON.stringify(value) ?? '';
}
