import { useFrame } from '@react-three/fiber';
import { useMemo, useRef } from 'react';
import { Quaternion, Vector3 } from 'three';
import { Resolution } from './resolution.ts';
import { finestRatio } from './scene-canvas.tsx';

const STILL_FRAMES = 30;
const MIN_MOVE = 0.00001;

export interface IdleFrameDetectorProps {
  /** Returns whether something in the scene moves or the teacher rotates the view. */
  isBusy: () => boolean;
  onIdle: () => void;
}

/**
 * Detects when neither the scene nor the camera has moved for a while, so that drawing can pause. On a slow computer it
 * also reduces the resolution, but only while something moves.
 */
export function IdleFrameDetector({ isBusy, onIdle }: IdleFrameDetectorProps) {
  const last = useRef({
    position: new Vector3(),
    orientation: new Quaternion(),
    isArmed: false,
    stillFrames: 0,
  }).current;
  const resolution = useMemo(() => new Resolution(), []);

  useFrame(({ camera, viewport, setDpr }, delta) => {
    const hasMoved =
      camera.position.distanceToSquared(last.position) > MIN_MOVE ||
      Math.abs(camera.quaternion.dot(last.orientation)) < 1 - MIN_MOVE;
    last.position.copy(camera.position);
    last.orientation.copy(camera.quaternion);
    const isMoving = hasMoved || isBusy();
    if (!isMoving) resolution.rest();
    const ratio = finestRatio() * (isMoving ? resolution.afterFrame(1000 * delta) : 1);
    if (viewport.dpr !== ratio) setDpr(ratio);
    last.stillFrames = last.isArmed && !isMoving ? last.stillFrames + 1 : 0;
    last.isArmed = last.stillFrames < STILL_FRAMES;
    if (last.isArmed) return;
    last.stillFrames = 0;
    onIdle();
  });
  return null;
}
