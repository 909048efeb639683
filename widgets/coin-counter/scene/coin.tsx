import { useLoader } from '@react-three/fiber';
import { CuboidCollider, RigidBody } from '@react-three/rapier';
import { useMemo } from 'react';
import { Mesh } from 'three';
import { GLTFLoader } from 'three/examples/jsm/loaders/GLTFLoader.js';
import type { CoinRecord } from '../coins/coin-set.ts';
import { coinScales, coinSpecs } from '../coins/coin-types.ts';
import { modelAddress } from './coin-models.ts';

/** A coin that drops and settles. To the physics it is a flat box. */
export function Coin({ coin: { type, position, rotation } }: { coin: CoinRecord }) {
  const { scene } = useLoader(GLTFLoader, modelAddress(type));
  const model = useMemo(() => {
    const copy = scene.clone();
    copy.traverse((part) => {
      if (!(part instanceof Mesh)) return;
      part.castShadow = true;
      part.receiveShadow = true;
    });
    return copy;
  }, [scene]);
  const { radius, thickness } = coinSpecs[type];
  return (
    <RigidBody
      colliders={false}
      position={[...position]}
      restitution={0.1}
      friction={1}
      linearDamping={0.6}
      angularDamping={0.8}
    >
      <CuboidCollider args={[0.95 * radius, thickness, 0.95 * radius]} mass={20} />
      <primitive object={model} rotation={rotation} scale={coinScales[type]} />
    </RigidBody>
  );
}
