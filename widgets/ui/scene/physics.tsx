import { init } from '@dimforge/rapier3d-compat';
import { useFrame } from '@react-three/fiber';
import { createContext, type ReactNode, use, useContext, useEffect, useMemo, useRef, useState } from 'react';
import type { Group } from 'three';
import { type BodyProperties, type Box, type Material, Simulation } from './simulation.ts';

let engine: Promise<void> | undefined;

const SimulationContext = createContext<Simulation | undefined>(undefined);

/** Simulates the bodies inside it. Suspends until the physics engine is loaded. */
export function Physics({ gravity, children }: { gravity: number; children: ReactNode }) {
  engine ??= init();
  use(engine);
  const simulation = useMemo(() => new Simulation(gravity), [gravity]);
  useEffect(() => () => simulation.free(), [simulation]);
  useFrame(({ invalidate }, delta) => {
    simulation.advance(delta);
    if (simulation.isMoving) invalidate();
  });
  return <SimulationContext value={simulation}>{children}</SimulationContext>;
}

export function useSimulation(): Simulation {
  const simulation = useContext(SimulationContext);
  if (!simulation) throw new Error('Bodies must be inside Physics');
  return simulation;
}

/** Invisible boxes that never move. `boxes` and `material` must stay the same objects. */
export function FixedBody({ boxes, material }: { boxes: readonly Box[]; material?: Material }) {
  const simulation = useSimulation();
  useEffect(() => {
    const body = simulation.addFixed(boxes, material);
    return () => simulation.remove(body);
  }, [simulation, boxes, material]);
  return null;
}

export interface FallingBodyProps {
  box: Omit<Box, 'turn'>;
  properties: BodyProperties;
  /** Called with the body once it exists, and with null when it is removed. */
  onBody?: (body: ReturnType<Simulation['add']> | null) => void;
  /** The visible parts of the body, around its centre. */
  children: ReactNode;
}

/** Something that falls. Only the first values of its properties count, because the simulation moves it from then on. */
export function FallingBody({ children, ...given }: FallingBodyProps) {
  const simulation = useSimulation();
  const group = useRef<Group>(null);
  const [first] = useState(given);
  useEffect(() => {
    const { box, properties, onBody } = first;
    const body = simulation.add(box, properties, group.current!);
    onBody?.(body);
    return () => {
      onBody?.(null);
      simulation.remove(body);
    };
  }, [simulation, first]);
  return (
    <group ref={group} position={first.box.position}>
      {children}
    </group>
  );
}
