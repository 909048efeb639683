import { isRecord } from '#common';

/**
 * Which states a board has gone through, as far as it holds them: for each place where it was changed the time of the newest
 * step there. A place is a board as one browser keeps it, so nobody else counts there, and clocks that are wrong do no harm.
 */
export type Version = Readonly<Record<string, number>>;

/** The version that a value from outside is, or that of a board that nobody knows. */
export function checkVersion(value: unknown): Version {
  if (!isRecord(value)) return {};
  const places = Object.entries(value).filter(
    ([place, time]) => /^[\w-]{1,64}$/.test(place) && typeof time === 'number',
  );
  return Object.fromEntries(places.slice(0, mostPlaces)) as Version;
}

/** Whether nothing that the other board holds would be missed in this one. */
export function holds(version: Version, other: Version): boolean {
  return Object.entries(other).every(([place, time]) => (version[place] ?? 0) >= time);
}

export function isSameVersion(one: Version | undefined, other: Version): boolean {
  return one !== undefined && holds(one, other) && holds(other, one);
}

/** More browsers than anybody has. */
const mostPlaces = 10_000;

export function joinVersions(one: Version, other: Version): Version {
  const places = new Set([...Object.keys(one), ...Object.keys(other)]);
  return Object.fromEntries(Array.from(places, (place) => [place, Math.max(one[place] ?? 0, other[place] ?? 0)]));
}

/** Leaves out each board that another one holds. Of two that are the same the first stays. */
export function withoutHeld<Board extends { readonly version: Version }>(boards: readonly Board[]): Board[] {
  return boards.filter(({ version }, at) =>
    boards.every((other, place) => {
      if (place === at || !holds(other.version, version)) return true;
      return place > at && holds(version, other.version);
    }),
  );
}
