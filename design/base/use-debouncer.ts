import { useEffect, useMemo } from 'react';
import { Debouncer } from '#common';

/** Runs the last of a burst of calls, one interval after it; nothing once the component has gone. */
export function useDebouncer(interval: number): Debouncer {
  const debouncer = useMemo(() => new Debouncer(interval), [interval]);
  useEffect(() => () => debouncer.cancel(), [debouncer]);
  return debouncer;
}
