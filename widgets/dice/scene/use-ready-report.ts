/*
 * Looks at the array of bodies at intervals until no slot is empty, then calls back.
 */
import { useEffect, useRef } from 'react';
import type { DieBodies } from './throw-dice.ts';

const NEXT_LOOK = 32;

/** Reports once that the bodies of all dice have been created. */
export function useReadyReport(bodies: DieBodies, onReady: () => void): void {
  // Outlives a change of `bodies`, so another number of dice causes no second report.
  const hasTold = useRef(false);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout>;
    const look = () => {
      if (hasTold.current) return;
      // Also true for an empty array, so a table without dice is ready at once.
      if (!bodies.every(Boolean)) {
        timer = setTimeout(look, NEXT_LOOK);
        return;
      }
      hasTold.current = true;
      onReady();
    };
    look();
    return () => clearTimeout(timer);
  }, [bodies, onReady]);
}
