import { useId as useReactId } from 'react';

/** Returns the given id, or a generated one that stays the same while the component is mounted. */
export function useId(id?: string): string {
  const generated = useReactId();
  return id || `Tavlo-${generated.slice(1, -1)}`;
}
