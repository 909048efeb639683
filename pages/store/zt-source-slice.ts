import type { CaptureSource } from '#bridge';
import { StoreSlice } from './store-slice.ts';

/** The screens and windows that the teacher can share from the whiteboard. */
export interface ZTSourceState {
  sourceState: readonly CaptureSource[];
}

export const ztSourceDefaults: ZTSourceState = { sourceState: [] };

export class ZTSourceSlice extends StoreSlice<'ztsource', ZTSourceState> {
  readonly actions = {
    setZTSourceState: (sourceState: readonly CaptureSource[]) => this.store.setState({ sourceState }),
  };
}
