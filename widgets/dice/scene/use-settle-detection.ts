import { useEffect, useMemo } from 'react';
import { useSimulation } from '#widgets/ui/scene';
import type { DieResult } from './die-result.ts';
import { readTopFace } from './read-top-face.ts';
import { SettleDetector } from './settle-detector.ts';
import type { DieBodies } from './throw-dice.ts';

/** The state of the current throw. */
export interface Settling {
  /** The result of the last throw has been read. */
  hasSettled: boolean;
  /** Starts to wait for the dice to come to rest. */
  reset(): void;
}

/** Reads the dice when all of them have come to rest. */
export function useSettleDetection(
  bodies: DieBodies,
  colors: readonly string[],
  onComplete: (results: DieResult[]) => void,
): Settling {
  const simulation = useSimulation();
  const [detector, settling] = useMemo(() => {
    const detector = new SettleDetector();
    return [detector, { hasSettled: false, reset: () => detector.reset() }];
  }, []);

  useEffect(
    () =>
      simulation.on('step', () => {
        const present = bodies.filter((body) => body !== null);
        if (!detector.look(present)) return;
        settling.hasSettled = true;
        onComplete(present.map((body, index) => ({ value: readTopFace(body.rotation()), color: colors[index] })));
      }),
    [simulation, bodies, colors, onComplete, detector, settling],
  );
  return settling;
}
