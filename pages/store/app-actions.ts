import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { FeatureFlagSlice, type FeatureFlagState, featureFlagDefaults } from './feature-flag-slice.ts';
import { LoaderSlice, type LoaderState, loaderDefaults } from './loader-slice.ts';
import { MenuSlice, type MenuState, menuDefaults } from './menu-slice.ts';
import { VersionSlice, type VersionState, versionDefaults } from './version-slice.ts';
import { ZTSourceSlice, type ZTSourceState, ztSourceDefaults } from './zt-source-slice.ts';

/** The state that a page's components share. Each window has its own. */
export interface AppStoreState {
  menu: MenuState;
  version: VersionState;
  ztsource: ZTSourceState;
  loader: LoaderState;
  featureFlags: FeatureFlagState;
}

/** The page's store, and the only way to change it: a group of actions for each field. */
export class AppActions {
  readonly store = createStore<AppStoreState>(() => ({
    menu: menuDefaults,
    version: versionDefaults,
    ztsource: ztSourceDefaults,
    loader: loaderDefaults,
    featureFlags: featureFlagDefaults,
  }));
  readonly menu = new MenuSlice(this.store, 'menu', menuDefaults).actions;
  readonly ztsource = new ZTSourceSlice(this.store, 'ztsource', ztSourceDefaults).actions;
  readonly version = new VersionSlice(this.store, 'version', versionDefaults).actions;
  readonly loader = new LoaderSlice(this.store, 'loader', loaderDefaults).actions;
  readonly featureFlags = new FeatureFlagSlice(this.store, 'featureFlags', featureFlagDefaults).actions;
}

export const appActions = new AppActions();

/** Returns a selected part of the store, and renders the component again when it changes. */
export function useAppStore<Selected>(select: (state: AppStoreState) => Selected): Selected {
  return useStore(appActions.store, select);
}
