/*
 * Wraps the dice scene in a canvas and decides when it draws. Drawing is continuous at first and
 * changes to on demand once the scene reports that it is idle. A new throw or a turn of the camera
 * makes it continuous again.
 */
import { useCallback, useEffect, useState } from 'react';
import { useFormatter } from '#i18n/widgets/dice';
import { type FrameLoop, SceneCanvas } from '#widgets/ui/scene';
import { DiceScene, type DiceSceneProps } from './dice-scene.tsx';

/**
 * The roller supplies these two callbacks itself, to switch the frame loop.
 */
export type DiceRollerProps = Omit<DiceSceneProps, 'onIdle' | 'onTurnStart'>;

/** A 3D scene that throws dice and reads the result. */
export default function DiceRoller(props: DiceRollerProps) {
  const { formatMessage } = useFormatter();
  const [frameloop, setFrameloop] = useState<FrameLoop>('always');
  const drawAlways = useCallback(() => setFrameloop('always'), []);
  const { triggerRoll } = props;
  useEffect(() => {
    // 0 means that nothing has been thrown yet.
    if (triggerRoll > 0) drawAlways();
  }, [triggerRoll, drawAlways]);
  return (
    <>
      <p id="dice-canvas-description" className="sr-only">
        {formatMessage({ id: 'dice.a11y.canvasDescription' })}
      </p>
      <SceneCanvas frameloop={frameloop} cameraPosition={[0, 15, 10]} aria-describedby="dice-canvas-description">
        <DiceScene {...props} onIdle={useCallback(() => setFrameloop('demand'), [])} onTurnStart={drawAlways} />
      </SceneCanvas>
    </>
  );
}
