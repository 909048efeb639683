/**
 * A teacher's own folder in the cloud's store. Every call rejects if it fails, with a `NotSignedInError` after she has
 * signed out. A transfer that fails changes nothing.
 */
export interface CloudFolder {
  /** Identifies the teacher. It never changes for this folder. */
  readonly owner: string;
  /** The names of all files, however many there are. */
  list(): Promise<readonly string[]>;
  /** Uploads a file, replacing one of the same name. `progress` gets whole numbers from 0 to 100. */
  upload(name: string, content: Blob, progress?: (percent: number) => void): Promise<void>;
  download(name: string, progress?: (percent: number) => void): Promise<Blob>;
}

/** The owner of the folder has signed out, or another user has signed in. */
export class NotSignedInError extends Error {
  override readonly name = 'NotSignedInError';

  constructor() {
    super('The owner of this folder is not signed in');
  }
}
