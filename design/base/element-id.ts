import { useId as useReactId } from 'react';

/** The given id, else one of its own that stays for the life of the component. */
export function useId(id?: string): string {
  const generated = useReactId();
  return id || `Tavlo-${generated.slice(1, -1)}`;
}
