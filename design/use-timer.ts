import { useEffect, useMemo } from 'react';

export interface Timer {
  /** Runs the work once after this many milliseconds, in place of what was waiting. */
  start(milliseconds: number, work: () => void): void;
  stop(): void;
}

/** A timer that ends with the component. */
export function useTimer(): Timer {
  const timer = useMemo(createTimer, []);
  useEffect(() => timer.stop, [timer]);
  return timer;
}

function createTimer(): Timer {
  let waiting: ReturnType<typeof setTimeout> | undefined;
  const stop = () => clearTimeout(waiting);
  return {
    stop,
    start: (milliseconds, work) => {
      stop();
      waiting = setTimeout(work, milliseconds);
    },
  };
}
