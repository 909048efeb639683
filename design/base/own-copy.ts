import { useState } from 'react';

/**
 * A component's own copy of its owner's value: the component may change it at once, and the owner's value replaces it
 * whenever that changes. A value that is not given changes nothing.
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
