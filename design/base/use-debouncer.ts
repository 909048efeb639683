import { useEffect, useMemo } from 'react';
import { Debouncer } from '#common';

/** Runs only the last of several calls, one interval after it. Cancelled when the component unmounts. */
export function useDebouncer(interval: number): Debouncer {
  const debouncer = useMemo(() => new Debouncer(interval), [interval]);
  useEffect(() => () => debouncer.cancel(), [debouncer]);
  return debouncer;
}
