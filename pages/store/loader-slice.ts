import { StoreSlice } from './store-slice.ts';

/** How far a page that starts under the loading overlay has come. */
export interface LoaderState {
  /** The window may be shown, and the content built under the overlay. */
  loadingInitialized: boolean;
  /** The overlay may go. */
  loadingComplete: boolean;
  /** The content is on the screen. */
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
