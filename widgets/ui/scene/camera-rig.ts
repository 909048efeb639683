import { useFrame, useThree } from '@react-three/fiber';
import { easeCubicOut } from 'd3-ease';
import { type RefObject, useEffect, useLayoutEffect, useMemo, useRef } from 'react';
import { Vector3 } from 'three';
import { OrbitControls } from 'three/examples/jsm/controls/OrbitControls.js';
import type { Vector } from './vector.ts';

export interface Pose {
  position: Vector;
  /** The point that the camera looks at. */
  target: Vector;
}

export interface CameraRigProps {
  home: Pose;
  /** The camera's position while there is nothing to see. It flies from there to `home`. */
  start?: Pose;
  isShowing?: boolean;
  /** Angle of the lowest view, measured from straight above. */
  maxPolarAngle: number;
  /** True while the teacher rotates the view. */
  interacting: RefObject<boolean>;
  onTurnStart: () => void;
}

/** Share of its path that the camera moves in each frame. */
const FLY_IN = 0.02;
const RETURN = 0.01;
/** If the teacher releases the camera within this distance of `home`, it stays there. */
const NEAR = 0.1;

interface Flight {
  step: number;
  progress: number;
  from: Pose;
}

/** Lets the teacher rotate the view. When she releases it, the camera returns to `home`. */
export function CameraRig(props: CameraRigProps) {
  const { home, start, isShowing = true, maxPolarAngle, interacting, onTurnStart } = props;
  const camera = useThree((state) => state.camera);
  const element = useThree((state) => state.gl.domElement);
  const controls = useMemo(() => new OrbitControls(camera), [camera]);
  const flight = useRef<Flight>(undefined);

  useLayoutEffect(() => {
    controls.maxPolarAngle = maxPolarAngle;
    controls.enableDamping = true;
    controls.dampingFactor = 0.05;
    controls.rotateSpeed = 0.5;
    controls.enablePan = false;
    controls.enableZoom = false;
    controls.connect(element);
    return () => controls.disconnect();
  }, [controls, element, maxPolarAngle]);

  useLayoutEffect(() => {
    const returning = flight.current?.step === RETURN;
    if (!start) {
      place(controls, home);
    } else if (!isShowing) {
      place(controls, start);
      controls.enabled = false;
      // Don't cancel a flight back to `home`.
      if (!returning) flight.current = undefined;
    } else {
      flight.current = returning
        ? { step: RETURN, progress: 0, from: { position: start.position, target: home.target } }
        : { step: FLY_IN, progress: 0, from: start };
    }
  }, [controls, home, start, isShowing]);

  useEffect(() => {
    const startTurning = () => {
      flight.current = undefined;
      interacting.current = true;
      onTurnStart();
    };
    const endTurning = () => {
      interacting.current = false;
      const position = controls.object.position.toArray();
      place(controls, { position, target: home.target });
      if (!controls.enabled || controls.object.position.distanceTo(new Vector3(...home.position)) < NEAR) return;
      flight.current = { step: RETURN, progress: 0, from: { position, target: home.target } };
    };
    controls.addEventListener('start', startTurning);
    controls.addEventListener('end', endTurning);
    return () => {
      controls.removeEventListener('start', startTurning);
      controls.removeEventListener('end', endTurning);
    };
  }, [controls, home, interacting, onTurnStart]);

  useFrame(() => {
    const current = flight.current;
    if (!current) {
      if (controls.enabled) controls.update();
      return;
    }
    current.progress += current.step;
    if (current.progress < 1) {
      place(controls, between(current.from, home, easeCubicOut(current.progress)));
      return;
    }
    flight.current = undefined;
    place(controls, home);
    controls.enabled = isShowing;
  });
  return null;
}

/** Moves the camera immediately, and stops any remaining rotation. */
function place(controls: OrbitControls, { position, target }: Pose): void {
  controls.enableDamping = false;
  controls.update();
  controls.enableDamping = true;
  controls.object.position.set(...position);
  controls.target.set(...target);
  controls.object.lookAt(controls.target);
}

function between(from: Pose, to: Pose, share: number): Pose {
  const point = (a: Vector, b: Vector) => new Vector3(...a).lerp(new Vector3(...b), share).toArray();
  return { position: point(from.position, to.position), target: point(from.target, to.target) };
}
