/*
 * Builds the table, dice, light and camera, and connects them to the hooks that throw and read the
 * dice. Each die puts its physics body into the shared `bodies` array. A higher `triggerRoll` lets
 * `useRollImpulses` hide the group, throw those bodies and show them again. `useSettleDetection`
 * then watches the same bodies and reports the results, and its `settling` object tells the
 * throwing hook and the idle check how far the throw is.
 */
import { useCallback, useMemo, useRef } from 'react';
import type { Group } from 'three';
import {
  CameraRig,
  Felt,
  FixedBody,
  IdleFrameDetector,
  Physics,
  RingWall,
  SCENE_BACKGROUND,
  StudioLight,
} from '#widgets/ui/scene';
import { Die } from './die.tsx';
import { type ColorMode, type DieResult, dicePalette } from './die-result.ts';
import { type DieBodies, diceWorld, ringPosition } from './throw-dice.ts';
import { useReadyReport } from './use-ready-report.ts';
import { useRollImpulses } from './use-roll-impulses.ts';
import { useSettleDetection } from './use-settle-detection.ts';

export interface DiceSceneProps {
  /** 1 to 8. */
  numberOfDice: number;
  colorMode: ColorMode;
  /** Increased for every throw. 0 before the first one. */
  triggerRoll: number;
  /** Called once, when all dice have been created. */
  onSceneReady: () => void;
  /** Called when the dice are in the air and visible. */
  onRollApplied: () => void;
  /** Called when the dice have come to rest, with a result for each. */
  onRollComplete: (results: DieResult[]) => void;
  /** Called when nothing has moved for a while. */
  onIdle: () => void;
  onTurnStart: () => void;
}

/**
 * The same position as the initial camera of the canvas in `DiceRoller`.
 */
const home = { position: [0, 15, 10], target: [0, 0, 0] } as const;
const { gravity, ring, dropHeight } = diceWorld;

/**
 * `Table` is a component of its own so that its hooks, which include `useSimulation`, run below
 * `Physics`.
 */
export function DiceScene(props: DiceSceneProps) {
  return (
    <Physics gravity={gravity}>
      <Table {...props} />
    </Physics>
  );
}

function Table({
  numberOfDice,
  colorMode,
  triggerRoll,
  onSceneReady,
  onRollApplied,
  onRollComplete,
  onIdle,
  onTurnStart,
}: DiceSceneProps) {
  // Has one slot for each die. Another number of dice gives a new array, by which
  // `useRollImpulses` recognises new bodies and waits a frame before it moves them.
  const bodies = useMemo<DieBodies>(() => Array(numberOfDice).fill(null), [numberOfDice]);
  const thrown = useRef<Group>(null);
  // A ref, so that `isBusy` reads the current value without a new render.
  const interacting = useRef(false);
  // Memoised because the step listener in `useSettleDetection` is registered anew when this array
  // changes. White dice get an empty array, so `colors[index]` is undefined for them.
  const colors = useMemo(
    () => (colorMode === 'white' ? [] : dicePalette.slice(0, numberOfDice)),
    [colorMode, numberOfDice],
  );

  useReadyReport(bodies, onSceneReady);
  const settling = useSettleDetection(bodies, colors, onRollComplete);
  useRollImpulses({ bodies, thrown, settling, trigger: triggerRoll, dropHeight, onRollApplied });
  const isBusy = useCallback(() => interacting.current || !settling.hasSettled, [settling]);

  return (
    <>
      <fog attach="fog" args={[SCENE_BACKGROUND, 10, 80]} />
      <RingWall ring={ring} />
      <group ref={thrown}>
        <Ground />
        {Array.from({ length: numberOfDice }, (_, index) => {
          // No jitter is passed, so a new render gives the same places. One die lies at the
          // centre; two lie at x = 3.1 and x = -3.1, since 0.8 * 2 + 1.5 = 3.1.
          const { x, z } = ringPosition(index, numberOfDice, { centreSingle: true });
          return (
            <Die
              // biome-ignore lint/suspicious/noArrayIndexKey: a different number of dice replaces all of them
              key={`${numberOfDice} ${index}`}
              position={[x, 1.2, z]}
              color={colors[index]}
              onBody={(body) => {
                // Filling a slot causes no render, so the hooks look at the array repeatedly until
                // it is full.
                bodies[index] = body;
              }}
            />
          );
        })}
      </group>
      <Felt radius={10.5} shift={-1.6} />
      <StudioLight intensity={0.35} />
      <ambientLight color="#f0f0f8" intensity={1.2} />
      <directionalLight
        position={[-30, 50, -30]}
        color="#ddddff"
        intensity={2}
        castShadow
        shadow-mapSize={[512, 512]}
        shadow-bias={-0.0005}
        shadow-radius={5}
      >
        <orthographicCamera attach="shadow-camera" args={[-10, 10, 10, -10, 0.5, 100]} />
      </directionalLight>
      <CameraRig home={home} maxPolarAngle={Math.PI / 2 - 0.1} interacting={interacting} onTurnStart={onTurnStart} />
      <IdleFrameDetector isBusy={isBusy} onIdle={onIdle} />
    </>
  );
}

/**
 * The box is centred at y = -1 with a half height of 1, so its top is at y = 0. `isOnTable` and
 * the height limit of `SettleDetector` rely on this.
 */
const tableTop = [{ halfExtents: [100, 1, 100], position: [0, -1, 0] }] as const;

/** The table top is invisible. Only the shadows on it are drawn. */
function Ground() {
  // Belongs to the thrown group, so the shadows disappear together with the dice.
  return (
    <>
      <FixedBody boxes={tableTop} />
      <mesh rotation={[-Math.PI / 2, 0, 0]} receiveShadow>
        <planeGeometry args={[200, 200]} />
        <shadowMaterial transparent opacity={0.6} />
      </mesh>
    </>
  );
}
