import { type RefObject, useEffect, useRef } from 'react';
import type { Group } from 'three';
import { useNextFrame } from '#widgets/ui/scene-page';
import { type DieBodies, isFasterThan, throwDice } from './throw-dice.ts';
import type { Settling } from './use-settle-detection.ts';

/** If no die is faster than this, the throw has had no effect and is repeated. */
const MOVES = 0.2;
const MAX_THROWS = 6;

export interface RollImpulses {
  bodies: DieBodies;
  /** The group of the dice. Hidden, with the shadows, until the dice are in the air. */
  thrown: RefObject<Group | null>;
  settling: Settling;
  trigger: number;
  dropHeight: number;
  onRollApplied: () => void;
}

/** Throws the dice whenever `trigger` increases. */
export function useRollImpulses(roll: RollImpulses): void {
  const { bodies, thrown, settling, trigger, dropHeight, onRollApplied } = roll;
  const last = useRef({ applied: 0, seen: 0, bodies }).current;
  const next = useNextFrame();

  useEffect(() => {
    if (trigger === 0 || trigger === last.applied) return;
    if (trigger !== last.seen) {
      last.seen = trigger;
      if (thrown.current) thrown.current.visible = false;
      settling.reset();
    }
    let throws = 0;
    // New bodies can only be moved one frame later.
    let isNew = bodies !== last.bodies;

    const step = () => {
      const dice = bodies.filter((body) => body !== null);
      if (dice.length < bodies.length) {
        next.request(step);
        return;
      }
      if (isNew) {
        isNew = false;
        next.request(step);
        return;
      }
      // With no dice, as in the benchmark, there is nothing to wait for.
      settling.hasSettled = dice.length === 0;
      // Dice that still lie on the table from before aren't a result.
      settling.reset();
      throwDice(dice, dropHeight);
      throws += 1;
      if (!dice.some(isFasterThan(MOVES)) && throws < MAX_THROWS) {
        next.request(step);
        return;
      }
      last.applied = trigger;
      last.bodies = bodies;
      // Show the dice once they are in the air.
      next.request(() => {
        if (thrown.current) thrown.current.visible = true;
        onRollApplied();
      }, 3);
    };
    step();
  }, [bodies, thrown, settling, trigger, dropHeight, onRollApplied, last, next]);
}
