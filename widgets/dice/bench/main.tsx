/*
 * Puts `measureFrames` on `window` to measure the drawing speed for a given number of dice. A call
 * renders the scene with a new trigger, waits until the throw has been applied and then counts
 * animation frames.
 */
import { createRoot } from 'react-dom/client';
import { SceneCanvas } from '#widgets/ui/scene';
import { DiceScene } from '../scene/dice-scene.tsx';

/**
 * In milliseconds.
 */
const MEASURED = 1500;

const root = createRoot(document.querySelector('#root')!);
const nothing = () => {};
let throws = 0;

/** Measures the frames per second while dice are in the air, or of the empty table if there are none. */
async function measureFrames(numberOfDice: number): Promise<number> {
  // The scene ignores a trigger that it has already applied, so each call needs a new one.
  throws += 1;
  await new Promise<void>((resolve) =>
    root.render(
      <SceneCanvas frameloop="always" cameraPosition={[0, 15, 10]}>
        <DiceScene
          numberOfDice={numberOfDice}
          colorMode="color"
          triggerRoll={throws}
          onSceneReady={nothing}
          onRollApplied={resolve}
          onRollComplete={nothing}
          onIdle={nothing}
          onTurnStart={nothing}
        />
      </SceneCanvas>,
    ),
  );
  const start = performance.now();
  let frames = 0;
  while (performance.now() - start < MEASURED) {
    await new Promise(requestAnimationFrame);
    frames += 1;
  }
  // The last frame can end after the limit, so the real time counts: 90 frames in 1510 ms give
  // 59.6.
  return (1000 * frames) / (performance.now() - start);
}

Object.assign(window, { measureFrames });
