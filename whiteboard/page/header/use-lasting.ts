import { useEffect, useState } from 'react';

/** How long a state has to last before it is shown. */
const pause = 1000;

/** Ignores a state that is over in a moment, such as saving. */
export function useLasting(isOn: boolean): boolean {
  const [isLasting, setLasting] = useState(false);
  useEffect(() => {
    if (!isOn) return;
    const timer = setTimeout(() => setLasting(true), pause);
    return () => {
      clearTimeout(timer);
      setLasting(false);
    };
  }, [isOn]);
  return isLasting;
}
