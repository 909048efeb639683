import { isRecord } from '#common';

/**
 * The changes that a board contains: for each place, the time of the newest step there. A place is a board in one
 * browser's store. Since each place counts for itself, wrong clocks do no harm.
 */
export type Version = Readonly<Record<string, number>>;

/** Checks a version from outside. Returns an empty one if it is invalid. */
export function checkVersion(value: unknown): Version {
  if (!isRecord(value)) return {};
  const places = Object.entries(value).filter(
    ([place, time]) => /^[\w-]{1,64}$/.test(place) && typeof time === 'number',
  );
  return Object.fromEntries(places.slice(0, maxPlaces)) as Version;
}

/** Whether this board contains everything that the other one does. */
export function includesVersion(version: Version, other: Version): boolean {
  return Object.entries(other).every(([place, time]) => (version[place] ?? 0) >= time);
}

export function isSameVersion(one: Version | undefined, other: Version): boolean {
  return one !== undefined && includesVersion(one, other) && includesVersion(other, one);
}

/** Maximum number of places in a version from outside. */
const maxPlaces = 10_000;

export function joinVersions(one: Version, other: Version): Version {
  const places = new Set([...Object.keys(one), ...Object.keys(other)]);
  return Object.fromEntries(Array.from(places, (place) => [place, Math.max(one[place] ?? 0, other[place] ?? 0)]));
}

/** Leaves out each board whose changes are all in another one. Of two equal boards the first stays. */
export function withoutSuperseded<Board extends { readonly version: Version }>(boards: readonly Board[]): Board[] {
  return boards.filter(({ version }, at) =>
    boards.every((other, place) => {
      if (place === at || !includesVersion(other.version, version)) return true;
      return place > at && includesVersion(version, other.version);
    }),
  );
}
