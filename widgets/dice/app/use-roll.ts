/*
 * Runs a throw from request to result. `roll` copies the settings, marks the window as rolling and
 * raises `triggerRoll` a frame later. The scene answers through `onRollApplied` and then
 * `onRollComplete`, which stores the results and permits the next throw.
 */
import { useCallback, useState } from 'react';
import { useNextFrame } from '#widgets/ui/scene-page';
import type { DieResult } from '../scene/die-result.ts';
import { type DiceSettings, defaultSettings, localStore } from './stores.ts';

/** Throws the dice. New settings take effect only with the next throw. */
export function useRoll(onStart: () => void) {
  const isRolling = localStore.useStore((state) => state.isRolling);
  const [table, setTable] = useState(defaultSettings);
  const [triggerRoll, setTriggerRoll] = useState(0);
  const [rollApplied, setRollApplied] = useState(false);
  // Keeps `isBusy` true until the scene has reported its first result.
  const [hasCompletedRoll, setHasCompletedRoll] = useState(false);
  const start = useNextFrame();

  const roll = useCallback(
    ({ numberOfDice, colorMode }: DiceSettings) => {
      // Asks the store itself, because the rendered `isRolling` can be out of date when two calls
      // follow each other quickly.
      if (localStore.getState().isRolling) return;
      setTable({ numberOfDice, colorMode });
      setRollApplied(false);
      localStore.setState({ isRolling: true });
      onStart();
      start.request(() => setTriggerRoll((trigger) => trigger + 1));
    },
    [start, onStart],
  );

  const onRollApplied = useCallback(() => setRollApplied(true), []);
  const onRollComplete = useCallback((rollResults: DieResult[]) => {
    setHasCompletedRoll(true);
    localStore.setState({ rollResults, isRolling: false });
  }, []);

  return {
    roll,
    rollApplied,
    isBusy: isRolling || !hasCompletedRoll,
    scene: { ...table, triggerRoll, onRollApplied, onRollComplete },
  };
}
