/** The parts of a record, and when each of them changed last. */
export interface DatedParts {
  readonly parts: Readonly<Record<string, unknown>>;
  readonly dates: Dates;
}

export type Dates = Readonly<Record<string, number>>;

/**
 * `changed` is the date of the record's last change. A record that is younger than all its parts was changed by a program
 * that knows no dates: then each part is as old as the record.
 */
export function datedParts(parts: DatedParts['parts'], stored: unknown, changed: number): DatedParts {
  const known = datesIn(stored);
  const isKnown = Math.max(0, ...Object.values(known)) >= changed;
  const dates = Object.keys(parts).map((part) => [part, isKnown ? (known[part] ?? 0) : changed]);
  return { parts, dates: Object.fromEntries(dates) };
}

/** The dates once the parts have changed to these. */
export function datesAfter(before: DatedParts, parts: DatedParts['parts'], date: number): Dates {
  const changed = Object.keys(parts).filter((part) => !isSame(before.parts[part], parts[part]));
  return { ...before.dates, ...Object.fromEntries(changed.map((part) => [part, date])) };
}

/** Each part from the record in which it changed last. */
export function latestParts(one: DatedParts, other: DatedParts): DatedParts {
  const names = [...new Set([...Object.keys(one.parts), ...Object.keys(other.parts)])];
  const latest = names.map((part) => [part, isLater(one, other, part) ? one : other] as const);
  return {
    parts: Object.fromEntries(latest.map(([part, { parts }]) => [part, parts[part]])),
    dates: Object.fromEntries(latest.map(([part, { dates }]) => [part, dates[part] ?? 0])),
  };
}

/** On equal dates the values decide, so that everybody chooses the same. */
export function isLater(one: DatedParts, other: DatedParts, part: string): boolean {
  const difference = (one.dates[part] ?? 0) - (other.dates[part] ?? 0);
  return difference === 0 ? textOf(one.parts[part]) >= textOf(other.parts[part]) : difference > 0;
}

/** What is no date is left out: other programs write into the same record. */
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
