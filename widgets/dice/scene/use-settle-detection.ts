import { useAfterPhysicsStep } from '@react-three/rapier';
import { useMemo } from 'react';
import type { DieResult } from './die-result.ts';
import { readTopFace } from './read-top-face.ts';
import { SettleDetector } from './settle-detector.ts';
import type { DieBodies } from './throw-dice.ts';

/** The state of the throw on the table. */
export interface Settling {
  /** The last throw was read. */
  hasSettled: boolean;
  /** Waits for the dice to come to rest again. */
  reset(): void;
}

/** Reads the dice as soon as all of them lie still. */
export function useSettleDetection(
  bodies: DieBodies,
  colors: readonly string[],
  onComplete: (results: DieResult[]) => void,
): Settling {
  const [detector, settling] = useMemo(() => {
    const detector = new SettleDetector();
    return [detector, { hasSettled: false, reset: () => detector.reset() }];
  }, []);

  // A step is a 60th of a second, however fast the machine draws.
  useAfterPhysicsStep(() => {
    const present = bodies.filter((body) => body !== null);
    if (!detector.look(present)) return;
    settling.hasSettled = true;
    onComplete(present.map((body, index) => ({ value: readTopFace(body.rotation()), color: colors[index] })));
  });
  return settling;
}
