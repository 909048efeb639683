import { useLoader } from '@react-three/fiber';
import { useMemo } from 'react';
import type { Object3D } from 'three';
import { GLTFLoader } from 'three/examples/jsm/loaders/GLTFLoader.js';
import { type CoinType, type Currency, coinTypesForCurrency } from '../coins/coin-types.ts';

const coinModelUrls = import.meta.glob<string>('./models/*.glb', { query: '?url', import: 'default', eager: true });

/** Loads the models of a currency in the background. */
export function preloadCurrency(currency: Currency): void {
  useLoader.preload(GLTFLoader, addressesOf(currency));
}

/**
 * Returns the models of a currency's coins. They are loaded in a single call, because the loader caches by call. If
 * each coin loaded its own model, the whole scene would suspend again.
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
