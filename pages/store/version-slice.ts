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
    /** Takes JSON text; versions that it lacks stay. */
    setVersionState: (versions: string) => this.store.setState(JSON.parse(versions)),
  };
}
