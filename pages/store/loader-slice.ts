import { StoreSlice } from './store-slice.ts';

/** The progress of a page that starts below the loading overlay. */
export interface LoaderState {
  /** The window can be shown, and the content built below the overlay. */
  loadingInitialized: boolean;
  /** The overlay can be removed. */
  loadingComplete: boolean;
  /** The content is rendered. */
  contentLoaded: boolean;
}

export const loaderDefaults: LoaderState = {
  loadingInitialized: false,
  loadingComplete: false,
  contentLoaded: false,
};

export class LoaderSlice extends StoreSlice<'loader', LoaderState> {
  readonly actions = {
    setLoadingInitialized: (loadingInitialized: boolean) => this.store.setState({ loadingInitialized }),
    setLoadingComplete: (loadingComplete: boolean) => this.store.setState({ loadingComplete }),
    setContentLoaded: (contentLoaded: boolean) => this.store.setState({ contentLoaded }),
  };
}
