/*
 * Keeps feature flags in the store, switched off until a message sets them.
 */
import { FeatureFlag } from '#common';
import { StoreSlice } from './store-slice.ts';

export interface FeatureFlagState {
  appStores: boolean;
}

export const featureFlagDefaults: FeatureFlagState = { appStores: false };

/** The main process's name for each flag. */
const fields: ReadonlyMap<string, keyof FeatureFlagState> = new Map([[FeatureFlag.APP_STORES, 'appStores']]);

export class FeatureFlagSlice extends StoreSlice<'featureFlags', FeatureFlagState> {
  readonly actions = {
    setFlag: (name: string, enabled: boolean) => {
      // A name without a field is logged and otherwise ignored. A value equal to the current one
      // isn't written, which spares the store's subscribers an update.
      const field = fields.get(name);
      if (!field) console.error(`Feature flag ${name} not found in the mapping.`);
      else if (this.store.getState()[field] !== enabled) this.store.setState({ [field]: enabled });
    },
  };
}
