import { StoreSlice } from './store-slice.ts';

/** The versions of the application and its parts. */
export interface VersionState {
  app: string;
  apps: string;
  annotate: string;
  spinner: string;
  timer: string;
  whiteboardSdk: string;
}

export const versionDefaults: VersionState = {
  app: '',
  apps: '',
  annotate: '',
  spinner: '',
  timer: '',
  whiteboardSdk: '',
};

export class VersionSlice extends StoreSlice<'version', VersionState> {
  readonly actions = {
    /** `versions`: JSON text. Missing versions keep their value. */
    setVersionState: (versions: string) => this.store.setState(JSON.parse(versions)),
  };
}
