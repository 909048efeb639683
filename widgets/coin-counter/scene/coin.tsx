import { useMemo } from 'react';
import { Mesh, type Object3D } from 'three';
import { FallingBody } from '#widgets/ui/scene';
import type { CoinRecord } from '../coins/coin-set.ts';
import { coinScales, coinSpecs } from '../coins/coin-types.ts';
import { coinHalfExtents, coinWorld } from '../coins/coin-world.ts';

export interface CoinProps {
  coin: CoinRecord;
  /** Shared by all coins of the type. Missing only if the coin's currency doesn't match the loaded models. */
  model: Object3D | undefined;
}

/** A coin that falls on the table. In the simulation it is a flat box. */
export function Coin({ coin: { type, position, rotation }, model }: CoinProps) {
  const copy = useMemo(() => {
    const copy = model?.clone();
    copy?.traverse((part) => {
      if (!(part instanceof Mesh)) return;
      part.castShadow = true;
      part.receiveShadow = true;
    });
    return copy;
  }, [model]);
  return (
    <FallingBody
      box={{ halfExtents: coinHalfExtents(coinSpecs[type]), position, mass: coinWorld.mass }}
      properties={coinWorld.coin}
    >
      {copy && <primitive object={copy} rotation={rotation} scale={coinScales[type]} />}
    </FallingBody>
  );
}
