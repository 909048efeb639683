import { type RefObject, useEffect, useRef } from 'react';
import type { Group } from 'three';
import { useNextFrame } from '#widgets/ui/scene-page';
import { type DieBodies, isFasterThan, throwDice } from './throw-dice.ts';
import type { Settling } from './use-settle-detection.ts';

/** Slower than this, a throw hasn't taken. */
const MOVES = 0.2;
const MOST_THROWS = 6;

export interface RollImpulses {
  bodies: DieBodies;
  /** What is hidden while the dice are taken up: themselves and their shadows. */
  thrown: RefObject<Group | null>;
  settling: Settling;
  trigger: number;
  dropHeight: number;
  onRollApplied: () => void;
}

/** Throws the dice whenever the trigger rises. */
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
    // New bodies need a frame before they can be moved.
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
      // Without dice, as the table is measured, nothing will ever move.
      settling.hasSettled = dice.length === 0;
      // What lay still before the throw is no result.
      settling.reset();
      throwDice(dice, dropHeight);
      throws += 1;
      if (!dice.some(isFasterThan(MOVES)) && throws < MOST_THROWS) {
        next.request(step);
        return;
      }
      last.applied = trigger;
      last.bodies = bodies;
      // They appear in flight.
      next.request(() => {
        if (thrown.current) thrown.current.visible = true;
        onRollApplied();
      }, 3);
    };
    step();
  }, [bodies, thrown, settling, trigger, dropHeight, onRollApplied, last, next]);
}
