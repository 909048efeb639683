import { useState } from 'react';

/**
 * A local copy of a prop's value. The component can change it immediately; a new value of the prop replaces it.
 * `undefined` leaves it unchanged.
 */
export function useOwnCopy<Value>(
  given: Value | undefined,
  initial: Value,
  same: (one: Value | undefined, other: Value | undefined) => boolean = Object.is,
): [Value, (value: Value) => void] {
  const [copy, setCopy] = useState(given === undefined ? initial : given);
  const [followed, setFollowed] = useState(given);
  if (!same(given, followed)) {
    setFollowed(() => given);
    if (given !== undefined) setCopy(() => given);
  }
  return [copy, setCopy];
}

export function sameList<Item>(one: readonly Item[] | undefined, other: readonly Item[] | undefined): boolean {
  return one === other || (one?.length === other?.length && Boolean(one?.every((item, at) => item === other?.[at])));
}
