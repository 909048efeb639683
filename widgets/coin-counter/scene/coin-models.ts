import { useLoader } from '@react-three/fiber';
import { useMemo } from 'react';
import type { Object3D } from 'three';
import { GLTFLoader } from 'three/examples/jsm/loaders/GLTFLoader.js';
import { type CoinType, type Currency, coinTypesForCurrency } from '../coins/coin-types.ts';

const coinModelUrls = import.meta.glob<string>('./models/*.glb', { query: '?url', import: 'default', eager: true });

/** Fetches the coins of a currency before anybody waits for them. */
export function preloadCurrency(currency: Currency): void {
  useLoader.preload(GLTFLoader, addressesOf(currency));
}

/**
 * The coins of a currency. The component waits for them together: the loader keeps what was asked for in one go, so a coin
 * that asked for its own model alone would make the whole scene wait once more.
 */
export function useCoinModels(currency: Currency): ReadonlyMap<CoinType, Object3D> {
  const models = useLoader(GLTFLoader, addressesOf(currency));
  return useMemo(
    () => new Map(coinTypesForCurrency(currency).map((type, index) => [type, models[index]!.scene])),
    [models, currency],
  );
}

function addressesOf(currency: Currency): string[] {
  return coinTypesForCurrency(currency).map((type) => coinModelUrls[`./models/${type}.glb`]!);
}
