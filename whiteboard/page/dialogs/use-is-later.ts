import { useEffect, useState } from 'react';

/** Returns true once the component has been shown for this long. */
export function useIsLater(delay: number): boolean {
  const [isLater, setLater] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setLater(true), delay);
    return () => clearTimeout(timer);
  }, [delay]);
  return isLater;
}
