import { useThree } from '@react-three/fiber';
import { useEffect, useLayoutEffect, useState } from 'react';
import { BackSide, BoxGeometry, Color, Mesh, MeshBasicMaterial, PMREMGenerator, Scene } from 'three';
import type { Vector } from './vector.ts';

/** The reflections on metal and lacquer: a dark room with a few large lamps, like a photo studio. */
export function StudioLight({ intensity }: { intensity: number }) {
  const scene = useThree((state) => state.scene);
  const renderer = useThree((state) => state.gl);
  const invalidate = useThree((state) => state.invalidate);
  const [restarts, setRestarts] = useState(0);

  // After a reset of the graphics card, textures and models are restored automatically, but these generated reflections
  // aren't.
  useEffect(() => {
    const drawAgain = () => setRestarts((count) => count + 1);
    renderer.domElement.addEventListener('webglcontextrestored', drawAgain);
    return () => renderer.domElement.removeEventListener('webglcontextrestored', drawAgain);
  }, [renderer]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a reset requires new reflections
  useLayoutEffect(() => {
    const generator = new PMREMGenerator(renderer);
    const room = studio();
    const reflections = generator.fromScene(room, 0.03);
    generator.dispose();
    room.clear();
    scene.environment = reflections.texture;
    invalidate();
    return () => {
      scene.environment = null;
      reflections.dispose();
    };
  }, [scene, renderer, invalidate, restarts]);

  useLayoutEffect(() => {
    scene.environmentIntensity = intensity;
  }, [scene, intensity]);
  return null;
}

/** Position, size, colour and brightness of each lamp. Above 1 it glows. */
const lamps: readonly [at: Vector, size: Vector, colour: string, brightness: number][] = [
  [[0, 9, -4], [9, 0.1, 4], '#fff4e0', 9],
  [[-8, 6, 2], [0.1, 5, 6], '#ffe9cf', 6],
  [[8, 5, -2], [0.1, 4, 7], '#dfe8ff', 5],
  [[0, 4, 9], [10, 2.5, 0.1], '#efe6ff', 2.5],
];

function studio(): Scene {
  const room = new Scene();
  room.add(new Mesh(new BoxGeometry(20, 20, 20), new MeshBasicMaterial({ color: '#7d768f', side: BackSide })));
  for (const [at, size, colour, brightness] of lamps) {
    const light = new Color(colour).multiplyScalar(brightness);
    const lamp = new Mesh(new BoxGeometry(...size), new MeshBasicMaterial({ color: light }));
    lamp.position.set(...at);
    room.add(lamp);
  }
  return room;
}
