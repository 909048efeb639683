/*
 * Shows one die as a falling body with a recoloured copy of a shared model. The model is loaded
 * once, and `coloured` gives each die its own materials, chosen by the colours found in the model.
 * Those materials live as long as the copy and are disposed of with it.
 */
import { useLoader } from '@react-three/fiber';
import { useLayoutEffect, useMemo } from 'react';
import { type Color, Mesh, type MeshStandardMaterial, type Object3D } from 'three';
import { GLTFLoader } from 'three/examples/jsm/loaders/GLTFLoader.js';
import { FallingBody, type FallingBodyProps } from '#widgets/ui/scene';
import address from './models/dice_highres_red.glb?url';
import { diceWorld } from './throw-dice.ts';

// Starts loading with the module, before the first die is rendered.
useLoader.preload(GLTFLoader, address);

export interface DieProps {
  position: [x: number, y: number, z: number];
  /** White if undefined. */
  color: string | undefined;
  onBody: FallingBodyProps['onBody'];
}

const { die, halfExtent } = diceWorld;
const halfExtents = [halfExtent, halfExtent, halfExtent] as const;

export function Die({ position, color, onBody }: DieProps) {
  const { scene } = useLoader(GLTFLoader, address);
  // The loader caches the scene and returns the same one to every die, so it must not be
  // recoloured itself.
  const model = useMemo(() => coloured(scene, color), [scene, color]);
  // Only the materials belong to this copy. Its geometries are shared with the cached model and
  // must survive.
  useLayoutEffect(() => () => model.traverse((part) => part instanceof Mesh && part.material.dispose()), [model]);
  return (
    <FallingBody box={{ halfExtents, position }} properties={die} onBody={onBody}>
      <primitive object={model} />
    </FallingBody>
  );
}

const INK_ON_COLOUR = '#000000';
const INK_ON_WHITE = '#9955C6';

/**
 * Returns a coloured copy of the model with its own materials. The model's red parts are the dots, and its light ones
 * the body.
 */
function coloured(model: Object3D, color: string | undefined): Object3D {
  const copy = model.clone();
  copy.traverse((part) => {
    if (!(part instanceof Mesh)) return;
    // `clone` on the model copies the objects but not their materials. Without this copy, one
    // die's colour would appear on all of them.
    const material = (part.material as MeshStandardMaterial).clone();
    part.material = material;
    part.receiveShadow = true;
    // The dots are inside the body, so their shadows would only cost time.
    part.castShadow = !isRed(material.color);
    // The shadow has to be decided before this, because the dots no longer count as red once they
    // have their new colour.
    if (isRed(material.color)) {
      material.color.set(color ? INK_ON_COLOUR : INK_ON_WHITE);
    } else if (color && isLight(material.color)) {
      Object.assign(material, { metalness: 0, roughness: 0.3, envMapIntensity: 0.5 }).color.set(color);
    }
  });
  return copy;
}

function isRed({ r, g, b }: Color): boolean {
  // Has to be tested before `isLight`: a red of (1, 0.29, 0.29) has a mean of 0.53 and would pass
  // as light too.
  return r > 0.5 && g < 0.3 && b < 0.3;
}

function isLight({ r, g, b }: Color): boolean {
  return (r + g + b) / 3 > 0.5;
}
